/// Finds the look-at of the chase camera: a point above and a little ahead of the character, which doesn't rise in an
/// ordinary jump.
#pragma once

#include "CameraContext.h"

class ChaseTarget {
public:
    Vec3f CAM_Chase_ComputeTarget(const CameraContext& ctx);

private:
    Vec3f RelTarget = VEC3F_NULL; ///< from the character to the look-at
    f32 height = 0;
    f32 TargetYLead = 0; ///< `height` is smoothed towards this, and this moves to the wanted height at a limited speed
};
