/*
 * Turns a face's corners into world space and flattens them into a 2D outline, on which the later
 * questions are answered. The constructor must run its steps in order, because the outline needs
 * the axes, and the axes need the moved corners. Each query then walks the outline's edges, with
 * the last corner joined to the first.
 */
#include "Side.h"

Side::Side(const SceneNode& newNode, Stay newStay, const std::vector<Vec3f>& newCorners)
    : node(&newNode), stay(newStay), corners(newCorners) {
    for (Vec3f& corner : corners) corner = node->record.WorldMatrix() * corner;
    min = max = corners[0];
    for (const Vec3f& corner : corners) min = Min(min, corner), max = Max(max, corner);
    ahead = corners.back() - corners[0];
    normal = ahead ^ (corners[1] - corners[0]);
    normal.Normalize(), ahead.Normalize();
    // Already of length 1, since both factors are unit vectors at right angles.
    across = normal ^ ahead;
    for (const Vec3f& corner : corners) outline.push_back(On(corner));
    lifts.assign(corners.size(), normal);
}

Vec3f Side::GetLift(const Vec2f& place) const {
    constexpr f32 OnEdge = 0.0002f;
    for (size_t i = 0; i < outline.size(); ++i) {
        const size_t next = (i + 1) % outline.size();
        const Vec2f from = outline[i], edge = outline[next] - from;
        const f32 length = Length(edge);
        // The cross product divided by `length` is the distance from the edge's line.
        if (length == 0 || Abs(Cross(edge, place - from)) > OnEdge * length) continue;
        return lifts[i] + (lifts[next] - lifts[i]) * (Dot(edge, place - from) / (length * length));
    }
    return normal;
}

bool Side::Covers(const Vec3f& place) const {
    const Vec2f spot = On(Below(place));
    for (size_t i = 0; i < outline.size(); ++i) {
        const Vec2f& from = outline[i];
        // The outline runs from `across` towards `ahead`, so a negative product means outside.
        if (Cross(outline[(i + 1) % outline.size()] - from, spot - from) < 0) return false;
    }
    return true;
}

f32 Side::GetRise(const Vec3f& from, const Vec3f& towards) const {
    // Both allow for rounding. An edge whose `slant` is below `Parallel` is parallel to `way`. A line that misses the
    // end of an edge by at most `Margin`, a fraction of the edge's length, still counts as crossing the edge.
    constexpr f32 Parallel = 1e-6f, Margin = 0.001f;
    Vec3f up = towards - normal * (towards * normal);
    up.Normalize();
    const Vec2f start = On(from), way = On(corners[0] + up);
    f32 rise = 0;
    for (size_t i = 0; i < outline.size(); ++i) {
        const Vec2f a = outline[i], edge = outline[(i + 1) % outline.size()] - a;
        const f32 slant = Cross(way, edge);
        if (Abs(slant) < Parallel) continue;
        const f32 onEdge = Cross(a - start, way) / slant;
        // In a unit square, going ahead from (0.5, 0.25) gives -0.25 and 0.75; starting at 0 drops
        // crossings behind.
        if (onEdge >= -Margin && onEdge <= 1 + Margin) rise = Max(rise, Cross(a - start, edge) / slant);
    }
    return rise;
}
