/// The surface of one shape of a model: a box, or something turned on a lathe.
#pragma once

#include "Math_Z.h"
#include <array>
#include <utility>
#include <vector>

struct Solid {
    /// Where faces meet at an edge or a seam, several corners share a position.
    struct Corner {
        u16 position;
        Vec3f normal;
        Vec2f coordinate;
    };
    /// A point of an outline: `x` from the axis, `y` along it.
    using Outline = std::vector<Vec2f>;

    static Solid Box(const Vec3f& size);
    /// Seen from both sides; the corners go round it from the picture's bottom left, over its top.
    static Solid Sheet(const std::vector<Vec3f>& rim);
    /// About the Y axis, from the bottom up; open ends are closed. An outline that ends where it begins makes a ring.
    static Solid Round(Outline outline, s32 sides);
    /// Appends part of a circle; the angles count from the bottom, over the outside, in turns.
    static void AddArc(Outline& outline, const Vec2f& centre, f32 radius, f32 from, f32 to, s32 sides);

    /// The matrix may stretch and mirror.
    void Transform(const Mat4x4& matrix);
    /// Of positions, the outside being that of (b - a) x (c - a).
    std::vector<std::array<u16, 3>> GetTriangles() const;
    /// The positions of a body that lies within this one: so deep, or half as deep as this one is thin.
    std::vector<Vec3f> GetPositionsWithin(f32 depth) const;
    /// What its shadow needs while a light shines on its worst side: edges on the outline, and faces towards the light.
    std::pair<s32, s32> GetLargestOutline() const;

    std::vector<Vec3f> positions;
    std::vector<Corner> corners;
    std::vector<std::vector<u16>> strips; ///< of corners, in pairs
    bool isSheet = false;                 ///< the second half of its corners is its back, in the same plane

private:
    void AddFace(const std::array<u16, 4>& rim);
};
