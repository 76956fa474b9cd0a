/// The surface of one shape of a model: a box, a flat sheet, or something turned on a lathe.
#pragma once

#include "Math_Z.h"
#include <array>
#include <utility>
#include <vector>

struct Solid {
    /// A corner of a face. Where faces meet at an edge or a seam, several corners share a position.
    struct Corner {
        u16 position;
        Vec3f normal;
        Vec2f coordinate;
    };
    /// The points of an outline: `x` is the distance from the axis, `y` the position along it.
    using Outline = std::vector<Vec2f>;

    static Solid Box(const Vec3f& size);
    /// A flat face that is visible from both sides. Its first corner is at the picture's bottom left, and the second at
    /// the top left.
    static Solid Sheet(const std::vector<Vec3f>& rim);
    /// Turns an outline, which runs from the bottom up, around the Y axis. Open ends are closed. An outline that ends
    /// where it begins makes a ring.
    static Solid Round(Outline outline, s32 sides);
    /// Appends part of a circle. The angles are in turns: 0 is the bottom, and 0.25 is on the outside.
    static void AddArc(Outline& outline, const Vec2f& centre, f32 radius, f32 from, f32 to, s32 sides);

    /// The matrix may stretch and mirror.
    void Transform(const Mat4x4& matrix);
    /// Triangles, as indices of positions; (b - a) x (c - a) points outwards.
    std::vector<std::array<u16, 3>> GetTriangles() const;
    /// The positions of a smaller body within this one. Its faces are `depth` farther in, or less if this body is thin.
    std::vector<Vec3f> GetPositionsWithin(f32 depth) const;
    /// The largest number of edges on the outline that a light sees, and the largest number of faces that it lights.
    /// Tries some 100 directions of the light.
    std::pair<s32, s32> GetLargestOutline() const;

    std::vector<Vec3f> positions;
    std::vector<Corner> corners;
    std::vector<std::vector<u16>> strips; ///< strips of triangles, as indices of corners
    bool isSheet = false;                 ///< true: the second half of the corners is the back, in the same plane

private:
    void AddFace(const std::array<u16, 4>& rim);
};
