/// Flies through a level with a controller: the main stick moves, the C stick looks around, R rises and L sinks.
#pragma once

#include "ViewportCameras_Z.h"

class CameraUser_C : public CameraUser_Z {
public:
    void Update(f32 dt) override;
    // To build: the camera's fog; the player follows it; the actions of the input table instead of the sticks.

private:
    f32 pace = 0; ///< the part of the full speed that it has reached
};
