// Two shapes are apart if there is an axis on which their projections don't overlap. Otherwise, an axis with a small
// overlap is the way out, and the faces or edges at right angles to it give the contact points.

#include "BoxContacts.h"

namespace {

using Polygon = StaticArray_Z<Vec3f, BoxContacts_Z::MaxPoints>;

constexpr f32 ShortestAxis = 1e-5f; ///< of a cross product; if it is shorter, the two edges are parallel

struct Hull {
    explicit Hull(const FastBox_Z& box) : centre(box.Centre), axis{box.Rot.Row(0), box.Rot.Row(1), box.Rot.Row(2)} {
        half[0] = box.HalfExtents.x, half[1] = box.HalfExtents.y, half[2] = box.HalfExtents.z;
    }

    /// Half the length of the box's projection on a direction.
    f32 GetReach(const Vec3f& way) const {
        return Abs(way * axis[0]) * half[0] + Abs(way * axis[1]) * half[1] + Abs(way * axis[2]) * half[2];
    }
    /// Leads from the centre to a face: of the two faces on axis `i`, the one on the side of `way`.
    Vec3f ToFace(s32 i, const Vec3f& way) const { return axis[i] * (way * axis[i] > 0 ? half[i] : -half[i]); }
    /// The middle of an edge: of the four edges along axis `i`, the one that lies farthest in the direction `way`.
    Vec3f GetEdge(s32 i, const Vec3f& way) const {
        return centre + ToFace((i + 1) % 3, way) + ToFace((i + 2) % 3, way);
    }
    /// The face whose normal is nearest to the direction `way`.
    Polygon GetFace(const Vec3f& way) const {
        s32 i = 0;
        for (s32 other = 1; other < 3; ++other)
            if (Abs(way * axis[other]) > Abs(way * axis[i])) i = other;
        const s32 j = (i + 1) % 3, k = (i + 2) % 3;
        const Vec3f middle = centre + ToFace(i, way), u = axis[j] * half[j], v = axis[k] * half[k];
        Polygon face;
        for (const Vec3f& corner : {u + v, u - v, -u - v, v - u}) face.Add(middle + corner);
        return face;
    }

    Vec3f centre, axis[3];
    f32 half[3];
};

/// The best overlap so far.
struct WayOut {
    enum Kind { None, FirstFace, SecondFace, Edges };

    /// Takes over an overlap if its depth, multiplied by `handicap`, is still smaller than that of the best one so far.
    /// False when the shapes don't overlap on this axis, and so are apart.
    bool Offer(const WayOut& other, f32 handicap) {
        if (other.depth * handicap < depth) *this = other;
        return other.depth >= -1e-10f;
    }

    Kind kind = None;
    f32 depth = std::numeric_limits<f32>::infinity();
    Vec3f normal = VEC3F_NULL; ///< from the first shape to the second
    s32 first = 0, second = 0; ///< the axis or edge of each shape
};

} // namespace

/// Cuts off the part of a polygon in front of a plane, where normal * point > offset.
static void Clip(Polygon& polygon, const Vec3f& normal, f32 offset) {
    const s32 count = polygon.GetSize();
    f32 heights[BoxContacts_Z::MaxPoints];
    bool sticksOut = false;
    for (s32 i = 0; i < count; ++i) sticksOut |= !((heights[i] = normal * polygon[i] - offset) <= 0);
    if (!sticksOut) return;

    Vec3f corners[BoxContacts_Z::MaxPoints];
    for (s32 i = 0; i < count; ++i) corners[i] = polygon[i];
    polygon.Empty();
    for (s32 i = 0; i < count; ++i) {
        const s32 j = i + 1 < count ? i + 1 : 0;
        const f32 start = heights[i], end = heights[j];
        if (start <= 0) polygon.Add(corners[i]);
        if (start * end < 0) polygon.Add(corners[i] + (corners[j] - corners[i]) * (start / (start - end)));
    }
}

/// Turns the corners behind a plane into contacts, each moved towards the plane by a part of its depth. Answers their
/// number.
static s32 KeepSunk(const Polygon& polygon, const Vec3f& normal, f32 offset, f32 part, BoxContacts_Z& out) {
    s32 count = 0;
    for (const Vec3f& corner : polygon) {
        const f32 depth = offset - normal * corner;
        if (!(depth >= 0)) continue;
        out.Points[count] = corner + normal * (depth * part);
        out.Depths[count++] = depth;
    }
    return count;
}

/// Finds the contacts of a polygon with a face of a box: the face on axis `i` whose normal is `way`.
static s32 ClipToFace(Polygon polygon, const Hull& box, s32 i, const Vec3f& way, f32 part, BoxContacts_Z& out) {
    for (const s32 side : {(i + 1) % 3, (i + 2) % 3})
        for (const Vec3f& normal : {box.axis[side], -box.axis[side]})
            Clip(polygon, normal, normal * box.centre + box.half[side]);
    return KeepSunk(polygon, way, way * box.centre + box.half[i], part, out);
}

/// The point halfway between two lines where they are nearest to each other. Each line is a point and a unit direction.
static Vec3f GetCrossing(const Vec3f& a, const Vec3f& wayA, const Vec3f& b, const Vec3f& wayB) {
    const f32 cosine = wayA * wayB, sine2 = 1 - cosine * cosine;
    if (sine2 <= 0.0001f) return (a + b) * 0.5f;
    const f32 onA = wayA * (b - a), onB = wayB * (a - b);
    return (a + wayA * ((onA + cosine * onB) / sine2) + b + wayB * ((cosine * onA + onB) / sine2)) * 0.5f;
}

// ---- Two boxes

static bool FindWayOut(const Hull& a, const Hull& b, WayOut& best) {
    constexpr f32 EdgeHandicap = 10; // prefers faces, which give several points for a box to rest on
    const Vec3f way = b.centre - a.centre;
    // `cosines`: of the angles between the axes of the two boxes. `spans`: their absolute values. `along`: the parts of
    // `way` along the axes of the first box.
    f32 cosines[3][3], spans[3][3], along[3];
    for (s32 i = 0; i < 3; ++i) {
        for (s32 j = 0; j < 3; ++j) spans[i][j] = Abs(cosines[i][j] = a.axis[i] * b.axis[j]);
        along[i] = way * a.axis[i];
    }
    const auto overlaps = [&](WayOut::Kind kind, const Vec3f& axis, f32 reach, f32 apart, s32 first, s32 second) {
        return best.Offer({kind, reach - Abs(apart), apart < 0 ? -axis : axis, first, second},
                          kind == WayOut::Edges ? EdgeHandicap : 1);
    };

    for (s32 i = 0; i < 3; ++i) {
        const f32 reach = a.half[i] + (spans[i][0] * b.half[0] + spans[i][1] * b.half[1] + spans[i][2] * b.half[2]);
        if (!overlaps(WayOut::FirstFace, a.axis[i], reach, along[i], i, 0)) return false;
    }
    for (s32 j = 0; j < 3; ++j) {
        const f32 reach = b.half[j] + (spans[0][j] * a.half[0] + spans[1][j] * a.half[1] + spans[2][j] * a.half[2]);
        if (!overlaps(WayOut::SecondFace, b.axis[j], reach, way * b.axis[j], 0, j)) return false;
    }

    // What is left are the axes at right angles to one edge of each box. Skip those for which a cheap estimate of the
    // overlap shows that they can't be the best axis. `doubt`: how far off the estimate may be.
    const f32 doubt = 1e-5f * (a.half[0] + a.half[1] + a.half[2] + b.half[0] + b.half[1] + b.half[2]);
    constexpr s32 Next[] = {1, 2, 0, 1};
#pragma GCC unroll 3
    for (s32 i = 0; i < 3; ++i)
#pragma GCC unroll 3
        for (s32 j = 0; j < 3; ++j) {
            const s32 i1 = Next[i], i2 = Next[i + 1], j1 = Next[j], j2 = Next[j + 1];
            const f32 depthTimesSine = a.half[i1] * spans[i2][j] + a.half[i2] * spans[i1][j] +
                                       b.half[j1] * spans[i][j2] + b.half[j2] * spans[i][j1] -
                                       Abs(along[i2] * cosines[i1][j] - along[i1] * cosines[i2][j]);
            const f32 sineAtMost = spans[i1][j] + spans[i2][j];
            if ((depthTimesSine - doubt) * EdgeHandicap > Max(best.depth, 0.0f) * sineAtMost) continue;

            const Vec3f across = a.axis[i] ^ b.axis[j];
            const f32 length = across.GetNorm();
            if (length < ShortestAxis) continue;
            const Vec3f axis = across / length;
            if (!overlaps(WayOut::Edges, axis, a.GetReach(axis) + b.GetReach(axis), way * axis, i, j)) return false;
        }
    return best.kind != WayOut::None;
}

s32 FastBoxVsFastBox(const FastBox_Z& first, const FastBox_Z& second, BoxContacts_Z& out) {
    const Hull a(first), b(second);
    WayOut way;
    if (!FindWayOut(a, b, way)) return 0;
    if (out.OnlyTest) return 1;
    const Vec3f& normal = out.Normal = way.normal;
    if (way.kind == WayOut::FirstFace) return ClipToFace(b.GetFace(-normal), a, way.first, normal, 0.5f, out);
    if (way.kind == WayOut::SecondFace) return ClipToFace(a.GetFace(normal), b, way.second, -normal, 0.5f, out);
    out.Points[0] = GetCrossing(a.GetEdge(way.first, normal), a.axis[way.first], b.GetEdge(way.second, -normal),
                                b.axis[way.second]) +
                    normal * (way.depth * 0.5f);
    out.Depths[0] = way.depth;
    return 1;
}

// ---- A box and a triangle

/// Edges 0, 1 and 2 run along E0, E1 and E2.
static Segment_Z GetEdge(const CollisionFastTriangle_Z& triangle, s32 edge) {
    return {edge == 2 ? triangle.V1 : triangle.V0, edge == 0 ? triangle.V1 : triangle.V2};
}

static bool FindWayOut(const Hull& box, const CollisionFastTriangle_Z& triangle, WayOut& best) {
    constexpr f32 EdgeHandicap = 1.5f;
    const f32 sunk = box.GetReach(triangle.Normal) - triangle.GetPlaneDistance(box.centre);
    if (!triangle.Degenerate && !best.Offer({WayOut::SecondFace, sunk, -triangle.Normal}, 1)) return false;

    const auto overlaps = [&](WayOut::Kind kind, const Vec3f& axis, s32 first, s32 second) {
        const f32 p0 = (triangle.V0 - box.centre) * axis, p1 = p0 + triangle.E0 * axis, p2 = p0 + triangle.E1 * axis;
        const f32 reach = box.GetReach(axis);
        const f32 ahead = reach - Min(p0, Min(p1, p2)), behind = reach + Max(p0, Max(p1, p2));
        return best.Offer({kind, Min(ahead, behind), ahead > behind ? -axis : axis, first, second},
                          kind == WayOut::Edges ? EdgeHandicap : 1);
    };
    for (s32 i = 0; i < 3; ++i)
        if (!overlaps(WayOut::FirstFace, box.axis[i], i, 0)) return false;
    const Vec3f edges[3] = {triangle.E0, triangle.E1, triangle.E2};
    for (s32 i = 0; i < 3; ++i)
        for (s32 j = 0; j < 3; ++j) {
            const Vec3f across = box.axis[i] ^ edges[j];
            const f32 length = across.GetNorm();
            if (length >= ShortestAxis && !overlaps(WayOut::Edges, across / length, i, j)) return false;
        }
    return best.kind != WayOut::None;
}

s32 FastBoxVsTriangle(const FastBox_Z& fastBox, const CollisionFastTriangle_Z& triangle, BoxContacts_Z& out) {
    const Hull box(fastBox);
    WayOut way;
    if (!FindWayOut(box, triangle, way)) return 0;
    if (out.OnlyTest) return 1;
    const Vec3f& normal = out.Normal = way.normal;
    if (way.kind == WayOut::FirstFace) {
        Polygon corners;
        for (const Vec3f& corner : {triangle.V0, triangle.V1, triangle.V2}) corners.Add(corner);
        return ClipToFace(corners, box, way.first, normal, 0, out);
    }
    if (way.kind == WayOut::SecondFace) {
        Polygon face = box.GetFace(normal);
        for (const Vec4f& plane : triangle.EdgePlane) Clip(face, -Vec3f(plane), plane.w - Vec3f(plane) * triangle.V0);
        return KeepSunk(face, triangle.Normal, triangle.PlaneDist, 0, out);
    }
    const Segment_Z edge = GetEdge(triangle, way.second);
    out.Points[0] = GetCrossing(box.GetEdge(way.first, normal), box.axis[way.first], edge.Origin, edge.Direction);
    out.Depths[0] = way.depth;
    return 1;
}
