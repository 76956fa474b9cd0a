/// What every mode of the game's camera leaves for the next frame, and for the mode that follows it.
#pragma once

#include "CameraMath.h"

struct CameraView {
    static constexpr f32 DefaultFov = 90 * CameraDegree, DefaultNear = 0.05f, DefaultFar = 100;

    Vec3f CurPos = VEC3F_NULL, CurTarget = VEC3F_FRONT;       ///< the eye, and what it looks at
    Vec3f WantedPos = VEC3F_NULL, WantedTarget = VEC3F_FRONT; ///< where a framing takes them
    f32 Fov = DefaultFov;                                     ///< radians
    f32 Near = DefaultNear, WantedFar = DefaultFar;
    bool Jumps = false;  ///< the chase camera takes over from a shot that cuts: it takes its place at once
    f32 HeightRatio = 0; ///< for each unit of distance, where a free place is looked for
};
