/// The cone of all places from which a curved piece of surface shows nothing but its back.
#pragma once

#include "Math_Z.h"

struct CullCone_Z {
    static constexpr f32 NeverCulls = 10001.0f; ///< as Near: the surface shows its front to every side

    Vec3f Apex;
    f32 Near; ///< along the axis; nearer places see some of the front
    Vec3f Axis;
    f32 Cosine; ///< of half the opening angle

    bool IsCulled(const Vec4f& eye) const {
        if (Near == NeverCulls) return false;
        Vec3f way = Vec3f(eye) - Apex;
        f32 along = way * Axis;
        return along >= Near && along * InvSqrt(way.GetNorm2()) >= Cosine;
    }
};
