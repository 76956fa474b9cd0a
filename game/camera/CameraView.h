/// What the modes of the game's camera share. Each mode leaves its values here for the next frame, and for the mode
/// that follows it.
#pragma once

#include "CameraMath.h"

struct CameraView {
    static constexpr f32 DefaultFov = 90 * CameraDegree, DefaultNear = 0.05f, DefaultFar = 100;

    Vec3f CurPos = VEC3F_NULL, CurTarget = VEC3F_FRONT;       ///< the eye, and the point that it looks at
    Vec3f WantedPos = VEC3F_NULL, WantedTarget = VEC3F_FRONT; ///< the places to which a shot moves them
    f32 Fov = DefaultFov;                                     ///< radians
    f32 Near = DefaultNear, WantedFar = DefaultFar;
    bool Jumps = false;  ///< the chase camera jumps to its place after a shot, instead of gliding
    f32 HeightRatio = 0; ///< for CAM_GetBestPos: the height of the camera per unit of distance
};
