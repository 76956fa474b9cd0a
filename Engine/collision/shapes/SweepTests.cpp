/*
 * Finds how far a sphere can move before it touches a shape, by moving its centre as a point
 * against the shape grown by the sphere's radius. A grown box has flat sides, rounded edges and
 * round corners, so its sweep combines those for faces, edges and vertices. A grown cylinder has
 * flat caps, a side and a torus around each rim. The partial sweeps share the caller's report,
 * whose `Dist` limits the later ones, so the nearest contact is left at the end.
 */
#include "SweepTests.h"
#include "Faces.h"
#include "OverlapTests.h"
#include "Polynomials.h"

// ---- Spheres and points

/// Sweeps the sphere to a point, or to the centre of another sphere. `reach`: the distance from it at the contact.
static bool SweepToPoint(const Capsule_Z& capsule, const Vec3f& point, f32 reach, bool endCounts,
                         CollisionReport_Z& report) {
    const Vec3f offset = point - capsule.Origin;
    const f32 nearest = offset * capsule.Direction;
    // Half the chord that the way cuts from a sphere of size `reach` around the point, squared.
    // With the point 5 ahead and 0.6 aside, and a reach of 1, it is 0.64, so the contact is at 5 -
    // 0.8 = 4.2.
    const f32 halfChord2 = reach * reach - (capsule.At(nearest) - point).GetNorm2();
    // A negative `nearest` means that the sphere is moving away, which rules out a hit even if it
    // overlaps the point.
    if (!(nearest >= 0 && halfChord2 >= 0)) return false;

    f32 distance = 0;
    if (offset.GetNorm2() >= reach * reach) {
        distance = nearest - std::sqrt(halfChord2);
        if (!IsWithin(distance, capsule, report) || (distance == capsule.Length && !endCounts)) return false;
    }
    const Vec3f centre = capsule.At(distance), way = centre - point;
    // If the centre is exactly on the point, there is no direction between them, so the normal is
    // up.
    return report.Set(distance, centre, way.GetNorm2() > 0 ? way / way.GetNorm() : VEC3F_UP);
}

bool MovingSphereVsSphere(const Capsule_Z& capsule, const Sphere_Z& sphere, CollisionReport_Z& report) {
    return SweepToPoint(capsule, sphere.Centre, capsule.Radius + sphere.Radius, false, report);
}

bool MovingSphereVsVertex(const Capsule_Z& capsule, const Vec3f& vertex, CollisionReport_Z& report) {
    return SweepToPoint(capsule, vertex, capsule.Radius, true, report);
}

// ---- Edges

static bool SweepToEdge(const Capsule_Z& capsule, const Vec3f& start, const Vec3f& axis, f32 length,
                        CollisionReport_Z& report) {
    const WayAcross across(capsule, start, axis);
    // Up to the last step, the edge counts as an infinite line.
    if (across.IsLeaving() || across.Misses(capsule.Radius)) return false;

    f32 distance = 0;
    Vec3f normal = across.GetStart();
    // The sphere already overlaps the line, so the contact stays at distance 0 and the normal
    // comes from the start position.
    if (normal.GetNorm2() < capsule.Radius * capsule.Radius)
        normal.Normalize();
    else if (distance = across.Enters(capsule.Radius, normal); !IsWithin(distance, capsule, report))
        return false;
    // Now the ends count: the centre must be level with a point of the edge. The round parts
    // beyond the ends are left to MovingSphereVsVertex.
    const f32 along = (capsule.At(distance) - start) * axis;
    return along >= 0 && along <= length && report.Set(distance, capsule.At(distance), normal);
}

bool MovingSphereVsEdge(const Capsule_Z& capsule, const Vec3f& a, const Vec3f& b, CollisionReport_Z& report) {
    const Segment_Z edge(a, b);
    return SweepToEdge(capsule, a, edge.Direction, edge.Length, report);
}

bool MovingSphereVsDirEdge(const Capsule_Z& capsule, const Vec3f& start, const Vec4f& way, CollisionReport_Z& report) {
    // Rejects distant edges without a square root. The centre moves by at most `Length`, touches
    // from `Radius` away, and no point of the edge is farther than `way.w` from `start`.
    const f32 reach = capsule.Length + capsule.Radius + way.w;
    return (capsule.Origin - start).GetNorm2() <= reach * reach &&
           SweepToEdge(capsule, start, Vec3f(way), way.w, report);
}

// Only the horizontal distance can rule the edge out early, because it has no upper end. With the
// infinite length, SweepToEdge checks only the lower end.
bool MovingSphereVsEdgeInfinyUp(const Capsule_Z& capsule, const Segment_Z& edge, CollisionReport_Z& report) {
    return (capsule.Origin - edge.Origin).HGetNorm() <= capsule.Length + capsule.Radius + edge.Length &&
           SweepToEdge(capsule, edge.Origin, edge.Direction, std::numeric_limits<f32>::infinity(), report);
}

// ---- Faces

template <size_t N>
static bool SweepToFace(const Capsule_Z& capsule, const Face<N>& face, CollisionReport_Z& report) {
    // The first three corners define the plane, so the fourth corner of a quad must lie in it. The
    // sign of the product is enough to drop faces that the sphere doesn't approach, before any
    // root is taken. A sphere with a null direction is dropped here, too.
    Vec3f normal = (face[1] - face[0]) ^ (face[2] - face[0]);
    if (normal * capsule.Direction >= 0) return false;
    const f32 length = normal.GetNorm();
    if (length <= NoLength) return false;
    normal = normal / length;
    const f32 distance = GetWayToPlane(capsule, capsule.Radius, face[0], normal);
    if (!IsWithin(distance, capsule, report)) return false;
    const Vec3f centre = capsule.At(distance);
    // The centre can stand in for the point of contact, since the two differ only along the
    // normal.
    return FindOuterEdge(face, normal, centre, EdgeTolerance) < 0 && report.Set(distance, centre, normal);
}

bool MovingSphereVsTri(const Capsule_Z& capsule, const Vec3f& a, const Vec3f& b, const Vec3f& c,
                       CollisionReport_Z& report) {
    return SweepToFace<3>(capsule, {a, b, c}, report);
}

bool MovingSphereVsQuad(const Capsule_Z& capsule, const Vec3f& a, const Vec3f& b, const Vec3f& c, const Vec3f& d,
                        CollisionReport_Z& report) {
    return SweepToFace<4>(capsule, {a, b, c, d}, report);
}

bool MovingSphereVsFaceInfinyUp(const Capsule_Z& capsule, Vec3f a, Vec3f b, const Vec3f& up,
                                CollisionReport_Z& report) {
    Vec3f normal = (b - a) ^ up;
    const f32 length = normal.GetNorm();
    if (length <= NoLength) return false;
    normal = normal / length;
    // Turns the wall to face the sphere's start, so that both sides can be hit. Swapping the ends
    // keeps `normal` in line with (b - a) x up.
    if ((capsule.Origin - a) * normal < 0) std::swap(a, b), normal = -normal;
    const f32 closing = -normal * capsule.Direction, gap = (capsule.Origin - a) * normal - capsule.Radius;
    if (closing < 0) return false;
    // `closing` is the approach to the wall per unit of way: a gap of 4 at 0.5 takes a distance of
    // 8. Testing the gap first also avoids 0 / 0 for a sphere that touches the wall and slides
    // along it.
    const f32 distance = gap <= 0 ? 0 : gap / closing;
    return IsWithin(distance, capsule, report) && IsOverWall(a, b, up, normal, capsule.At(distance), 0) &&
           report.Set(distance, capsule.At(distance), normal);
}

bool MovingSphereVsBox(const Capsule_Z& capsule, const Box_Z& box, CollisionReport_Z& report) {
    // Both tables depend on the order in which GetVtx stores the corners. The order within a face
    // also decides which side is its front, the only one that SweepToFace hits.
    static constexpr u8 CubeEdge[12][2] = {{0, 1}, {1, 2}, {2, 3}, {3, 0}, {4, 5}, {5, 6},
                                           {6, 7}, {7, 4}, {0, 4}, {1, 5}, {2, 6}, {3, 7}};
    static constexpr u8 CubeIndex[6][4] = {{0, 1, 2, 3}, {0, 4, 5, 1}, {0, 3, 7, 4},
                                           {6, 5, 4, 7}, {6, 7, 3, 2}, {6, 2, 1, 5}};
    Vec3f v[8];
    box.GetVtx(v);
    bool hit = false;
    // `|=` runs every test even after a hit, because a later one may be nearer.
    for (const Vec3f& corner : v) hit |= MovingSphereVsVertex(capsule, corner, report);
    for (const auto& e : CubeEdge) hit |= MovingSphereVsEdge(capsule, v[e[0]], v[e[1]], report);
    for (const auto& f : CubeIndex) hit |= MovingSphereVsQuad(capsule, v[f[0]], v[f[1]], v[f[2]], v[f[3]], report);
    return hit;
}

// ---- Cylinders

/// Sweeps a sphere to the rim of a cap. The sphere touches the rim when its centre hits a torus around the rim, whose
/// tube is as thick as the sphere.
static bool SweepToRim(const Capsule_Z& capsule, const Vec3f& centre, const Vec3f& axis, f32 radius,
                       CollisionReport_Z& report) {
    // FirstHitOfTorus expects the torus around the Y axis, so the cap's axis becomes the local Y.
    // The new axes are only a rotation or mirroring, so distances stay the same.
    Vec3f x, z;
    axis.Get2OrthoVector(z, x);
    const auto toLocal = [&](const Vec3f& v) { return Vec3f(v * x, v * axis, v * z); };
    const f32 distance =
        FirstHitOfTorus(toLocal(capsule.Origin - centre), toLocal(capsule.Direction), radius, capsule.Radius);
    if (!(distance > 0 && distance < capsule.Length && distance < report.Dist)) return false;

    const Vec3f offset = capsule.At(distance) - centre;
    Vec3f outward = offset - axis * (offset * axis);
    outward.Normalize();
    // `outward * radius` is the rim's nearest point, and the normal leads from there to the
    // sphere's centre. With rim radius 2, a centre 2.6 outward and 0.8 along the axis gives (0.6,
    // 0.8).
    Vec3f normal = offset - outward * radius;
    normal.Normalize();
    return report.Set(distance, capsule.At(distance), normal);
}

bool MovingSphereVsCylindre(const Capsule_Z& capsule, const Cylindre_Z& cylinder, CollisionReport_Z& report) {
    const WayAcross across(capsule, cylinder.Base, cylinder.Axis);
    const f32 reach = cylinder.Radius + capsule.Radius;
    if (across.Misses(reach)) return false;

    const Cylindre_Z::Cap cap = cylinder.GetCapFacing(capsule.Direction);
    const f32 toCap = GetWayToPlane(capsule, capsule.Radius, cap.Centre, cap.Normal);
    // Until it reaches the plane of this cap, the sphere is wholly outside it and can't touch any
    // other part. So a hit on the flat cap is the first contact and can be returned at once.
    if (toCap > 0 && IsStrictlyWithin(toCap, capsule, report)) {
        const Vec3f touch = capsule.At(toCap) - cap.Normal * capsule.Radius;
        if ((touch - cap.Centre).GetNorm2() < cylinder.Radius * cylinder.Radius)
            return report.Set(toCap, capsule.At(toCap), cap.Normal);
    }

    Vec3f normal;
    const f32 toSide = across.Enters(reach, normal);
    if (IsStrictlyWithin(toSide, capsule, report)) {
        // The side was swept as if it had no ends. Beyond them, only a rim can still be hit.
        const f32 height = (capsule.At(toSide) - cylinder.Base) * cylinder.Axis;
        if (height > 0 && height < cylinder.Height) return report.Set(toSide, capsule.At(toSide), normal);
    }

    // A sphere that overlaps the cylinder at the start hits nothing. Without this test, it could hit the tori around
    // the rims from within, since they reach into the cylinder.
    CollisionReport_Z overlap;
    // Uses a report of its own, so that the caller's keeps its hit.
    if (SphereVsCylindre({capsule.Origin, capsule.Radius}, cylinder, overlap)) return false;
    const Vec3f top = cylinder.Base + cylinder.Axis * cylinder.Height;
    const bool hit = SweepToRim(capsule, cylinder.Base, cylinder.Axis, cylinder.Radius, report);
    // The call stands before `|| hit`, otherwise a hit on the first rim would skip the second,
    // which may be nearer.
    return SweepToRim(capsule, top, cylinder.Axis, cylinder.Radius, report) || hit;
}
