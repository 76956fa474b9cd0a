/// The agent of a player slot's camera. It owns the manipulator that moves the camera, and the particles in front of
/// it. It is suspended while a cutscene with a camera of its own plays in its viewport.
#pragma once

#include "CameraEngine_Z.h"
#include "ParticlesAgent_Z.h"

class CameraAgent_Z : public Agent_Z {
    AGENT_Z(CameraAgent_Z, Agent_Z, &CameraAgent_Z::CameraAgentSuspend);

public:
    CameraAgent_Z() { EnableFlag(AgentFlag::Camera); }
    /// Creates a camera that follows the level's zones, unless a subclass has switched AgentFlag::Camera off.
    void Init() override;
    void RegisterWithGame(const Game_ZHdl& newGame) override;
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;
    void Suspend() override;
    void Restore() override;
    void Reset() override;
    bool MarkHandles() override;

    virtual CameraEngine_ZHdl GetCameraManipulator() const { return camera; }
    virtual void SetViewport(s32 index);
    s32 GetViewport() const { return viewport; } ///< -1 while the camera has none
    /// Sets the character that the camera follows; null for nobody.
    void SetLodMove(const LodMove_ZHdl& mover);
    /// Passes a message on to the camera.
    virtual void InterpMessage(s32 id, f32 param);

    /// Suspends the camera when a cutscene starts in its viewport, unless the cutscene keeps the game's camera or is
    /// already over.
    virtual void CameraAgentSuspend();

    // ---- The particles in front of the camera
    const DynArray_Z<ParticlesAgent_ZHdl, 8>& GetEffects() const { return effects; }
    enum class Visible { Keep, Hide };
    void FxSuspend(Visible visible);
    void FxPause();
    void FxResume();

protected:
    void SetCameraManipulator(const CameraEngine_ZHdl& newCamera) { camera = newCamera; }

private:
    void CreateEffects(Game_Z& played);

    CameraEngine_ZHdl camera;
    s32 viewport = -1;
    DynArray_Z<ParticlesAgent_ZHdl, 8> effects;
};
using CameraAgent_ZHdl = Handle_Z<CameraAgent_Z>;
