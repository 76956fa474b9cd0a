/// Moves the camera of one viewport. The game's cameras derive from it.
#pragma once

#include "LodMove_Z.h"

class Camera_Z;
class Game_Z;
using Game_ZHdl = Handle_Z<Game_Z>;

class CameraEngine_Z : public Manipulator_Z {
public:
    bool MarkHandles() override;
    void ActionOnActivate() override;

    /// A message for the camera. Its agent passes it on.
    virtual void InterpMessage(s32 id, f32 param) {}
    // Messages start and end a capture, which draws a map of the level's camera zones (ZoneCapture_Z).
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

    // Null while the camera has no viewport.
    Viewport_Z* GetViewport() const;
    World_ZHdl GetWorld() const;
    Node_ZHdl GetCameraNode() const;
    /// Places the particles in front of the camera.
    virtual void UpdateFX(f32 dt);

    /// Moves a value towards its goal. With a base of k, 1/k of the distance is left after 33 ms.
    static void Damp(Vec3f& value, const Vec3f& goal, f32 base, f32 dt);

    const Game_ZHdl& GetGame() const { return game; }

private:
    s32 viewport = -1;
    LodMove_ZHdl followed;
    Game_ZHdl game;
};
using CameraEngine_ZHdl = Handle_Z<CameraEngine_Z>;
