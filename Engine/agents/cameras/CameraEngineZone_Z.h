/// A camera that follows the player as the level's camera zones say.
#pragma once

#include "CameraEngine_Z.h"
#include "ZoneCapture_Z.h"

class CameraEngineZone_Z : public CameraEngine_Z {
public:
    ~CameraEngineZone_Z() override { CameraEngineZone_Z::CaptureEnd(); }
    void Reset() override;
    void Update(f32 dt) override;
    void InterpMessage(s32 id, f32 param) override;

    void CaptureStart(s32 kind) override { capture.Start(kind); }
    void CaptureDo(f32 dt) override;
    void CaptureParams(s32 index, f32 value) override { capture.SetParam(index, value); }
    void CaptureEnd() override;
    bool IsCapturing() const { return capture.IsRunning(); }

protected:
    /// For a subclass that keeps the camera out of walls. There is none yet.
    virtual void CameraGameColl(World_Z& world, const Vec3f& lookAt, Vec3f& position, f32 dt) {}

private:
    static constexpr Vec3f FirstLook = {0, 1, 1};

    void ShowStart(const World_Z& world, Node_Z& node, Camera_Z& lens) const;
    void Follow(World_Z& world, LodMove_Z& mover, Node_Z& node, Camera_Z& lens, f32 dt);
    void SwitchTriggersOff(const World_Z& world, LodMove_Z& mover);
    Vec3f LookBeside(const Vec3f& place, const LodMove_Z& mover, f32 dt);
    Vec3f BlendIn(const Vec3f& from, const Vec3f& to, f32 dt);

    Vec3f target = VEC3F_NULL; ///< the point in the world at which the camera looks; null before it is known
    Vec3f look = FirstLook;    ///< from the player to where the camera should look, in the player's space; camera zones
                               ///< can choose another point
    Vec3f positionOffset = VEC3F_NULL;
    bool blending = false;   ///< whether the camera is gliding to the position that the zones give
    f32 blendTime = 0;       ///< seconds since it began to glide
    bool firstUpdate = true; ///< whether `look` jumps to its first value instead of gliding
    ZoneCapture_Z capture;
};
