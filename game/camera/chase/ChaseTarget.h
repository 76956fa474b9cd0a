/// What the chase camera looks at: a point above and a little ahead of the character, that stays down when he jumps.
#pragma once

#include "CameraContext.h"

class ChaseTarget {
public:
    Vec3f CAM_Chase_ComputeTarget(const CameraContext& ctx);

private:
    Vec3f RelTarget = VEC3F_NULL; ///< from the character
    f32 height = 0;
    f32 TargetYLead = 0; ///< runs ahead of the height
};
