/// A cone of places from which only the back of a curved piece of surface can be seen.
#pragma once

#include "Math_Z.h"

struct CullCone_Z {
    /// The value of `Near` when there is no such cone.
    static constexpr f32 NeverCulls = 10001.0f;

    Vec3f Apex;
    f32 Near; ///< the cone begins at this distance from the apex, measured along the axis
    Vec3f Axis;
    f32 Cosine; ///< of half the opening angle

    bool IsCulled(const Vec4f& eye) const {
        if (Near == NeverCulls) return false;
        Vec3f way = Vec3f(eye) - Apex;
        f32 along = way * Axis;
        return along >= Near && along * InvSqrt(way.GetNorm2()) >= Cosine;
    }
};
