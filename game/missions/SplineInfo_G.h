/// A mission's route: a spline and the node in whose space it lies. Don't keep it for longer than a frame.
#pragma once

#include "Handle_Z.h"
#include "Math_Z.h"

class Node_Z;
class Spline_Z;

struct SplineInfo_G {
    /// `spline` is null when the node has none.
    static SplineInfo_G Of(const Node_Z* node);

    // Call these only if there is a spline. Points are in world space, and ratios go from 0 to 1.
    Vec3f GetPoint(f32 ratio) const;
    Vec3f GetTangent(f32 ratio) const;
    f32 GetNearestRatio(const Vec3f& point) const;

    Handle_Z<Node_Z> node;
    Spline_Z* spline = nullptr;
};
