/// The free camera of development. The first player's controller flies it: the main stick moves, the camera stick looks
/// around, "MINIGAME_5" rises and "MINIGAME_7" sinks. The hero comes along. Without a player the camera doesn't move.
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
