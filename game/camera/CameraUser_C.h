/// Flies through a level with the first player's controller, and takes him along: the main stick moves, the camera
/// stick looks around, "MINIGAME_5" rises and "MINIGAME_7" sinks. Without a player it stays where it is.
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
