/// A free-flying camera for developers. The first player steers it: the main stick moves it, the camera stick turns it,
/// the action "MINIGAME_5" raises it and "MINIGAME_7" lowers it. The hero is moved along with it. Without a player, the
/// camera doesn't move.
#pragma once

#include "CamFog_C.h"
#include "ViewportCameras_Z.h"

class CameraUser_C : public CameraUser_Z {
public:
    void ActionOnActivate() override;
    void Update(f32 dt) override;

private:
    void MoveCamera(const Viewport_Z& view, f32 dt);

    CamFog_C Fog;
};
