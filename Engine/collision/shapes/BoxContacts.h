/// The contacts of a box with another box or a triangle, for rigid bodies: one normal, and points with their depths.
#pragma once

#include "CollisionFastTriangle_Z.h"

struct BoxContacts_Z {
    static constexpr s32 MaxPoints = 8;

    bool OnlyTest = false; ///< an input: only test whether the two overlap, and answer 1 or 0
    Vec3f Normal;          ///< unit, from the (first) box to the other shape
    Vec3f Points[MaxPoints];
    f32 Depths[MaxPoints];
};

/// Finds the contacts and answers their number. Where a face is touched, each point lies halfway between the surfaces
/// of the two boxes.
s32 FastBoxVsFastBox(const FastBox_Z& first, const FastBox_Z& second, BoxContacts_Z& out);
/// Finds the contacts and answers their number. The box can be on either side of the triangle.
s32 FastBoxVsTriangle(const FastBox_Z& box, const CollisionFastTriangle_Z& triangle, BoxContacts_Z& out);
