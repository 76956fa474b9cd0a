/// Moves the camera of one viewport. The game's cameras derive from it.
#pragma once

#include "LodMove_Z.h"
#include "ZoneCapture_Z.h"

class Camera_Z;
class Game_Z;
using Game_ZHdl = Handle_Z<Game_Z>;

class CameraEngine_Z : public Manipulator_Z {
public:
    bool MarkHandles() override;
    void ActionOnActivate() override;

    /// A message for the camera, by way of its agent.
    virtual void InterpMessage(s32 id, f32 param) {}
    // Captures of a level's camera zones, which messages start and end.
    virtual void CaptureInit() {}
    virtual void CaptureStart(s32 kind) {}
    virtual void CaptureDo(f32 dt) {}
    virtual void CaptureParams(s32 index, f32 value) {}
    virtual void CaptureEnd() {}
    virtual void SetGame(const Game_ZHdl& newGame) { game = newGame; }
    void SetViewport(s32 index) { viewport = index; }
    void SetLodMove(const LodMove_ZHdl& mover) { followed = mover; }
    const LodMove_ZHdl& GetLodMove() const { return followed; }

protected:
    CameraEngine_Z() : Manipulator_Z(GroupCamera) {}

    // Null while its viewport shows nothing.
    Viewport_Z* GetViewport() const;
    World_ZHdl GetWorld() const;
    Node_ZHdl GetCameraNode() const;
    /// Places the particles that hang in front of the camera.
    virtual void UpdateFX(f32 dt);

    /// Moves a value towards its goal; a base of k leaves 1/k of the way after 33 ms.
    static void Damp(Vec3f& value, const Vec3f& goal, f32 base, f32 dt);

    const Game_ZHdl& GetGame() const { return game; }

private:
    s32 viewport = -1;
    LodMove_ZHdl followed;
    Game_ZHdl game;
};
using CameraEngine_ZHdl = Handle_Z<CameraEngine_Z>;

/// Follows the player as the camera zones of the level say, and glides from one to the next.
class CameraEngineZone_Z : public CameraEngine_Z {
public:
    ~CameraEngineZone_Z() override { CameraEngineZone_Z::CaptureEnd(); }
    void Reset() override;
    void Update(f32 dt) override;
    void InterpMessage(s32 id, f32 param) override;

    void CaptureInit() override { capture = {}; }
    void CaptureStart(s32 kind) override { capture.Start(kind); }
    void CaptureDo(f32 dt) override;
    void CaptureParams(s32 index, f32 value) override { capture.SetParam(index, value); }
    void CaptureEnd() override;
    bool IsCapturing() const { return capture.IsRunning(); }

protected:
    /// Keeps the camera out of walls; the game's does.
    virtual void CameraGameColl(World_Z& world, const Vec3f& lookAt, Vec3f& position, f32 dt) {}

private:
    void ShowStart(const World_Z& world, Node_Z& node, Camera_Z& lens) const;
    void Follow(World_Z& world, LodMove_Z& mover, Node_Z& node, Camera_Z& lens, f32 dt);
    void SwitchTriggersOff(const World_Z& world, LodMove_Z& mover);
    Vec3f LookBeside(const Vec3f& place, const LodMove_Z& mover, f32 dt);
    Vec3f BlendIn(const Vec3f& from, const Vec3f& to, f32 dt);

    Vec3f target = VEC3F_NULL; ///< where it looks; null: it has yet to find out
    Vec3f look = {0, 1, 1};    ///< beside the player, in the player's space
    Vec3f positionOffset = VEC3F_NULL;
    bool blending = false;   ///< its position glides to where the zones want it
    f32 blendTime = 0;       ///< seconds
    bool firstUpdate = true; ///< it jumps to its place
    ZoneCapture_Z capture;
};
