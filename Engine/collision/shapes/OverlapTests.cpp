/*
 * Tests segments and spheres against simple shapes. The yes-or-no tests accept a segment that
 * starts inside the shape. The tests with a report store distance, point and normal; except for
 * `SphereVsEdge` they refuse a hit farther away than the one already stored, so one report passed
 * through several tests narrows down to the nearest. The contact tests at the end share the same
 * geometry, but append to a list instead of choosing. Segment directions are taken as unit
 * vectors, so a dot product with one is a length.
 */
#include "OverlapTests.h"
#include "Faces.h"

static std::array<f32, 3> ToArray(const Vec3f& v) { return {v.x, v.y, v.z}; }
static Vec3f OnGround(const Vec3f& v) { return {v.x, 0, v.z}; }

// ---- Segments

bool SegmentVsSphere(const Segment_Z& segment, const Sphere_Z& sphere) {
    // Clamping keeps the nearest point between the two ends, so a segment that begins or stops
    // within the sphere counts as touching.
    const f32 nearest = Clamp((sphere.Centre - segment.Origin) * segment.Direction, 0.0f, segment.Length);
    return (segment.At(nearest) - sphere.Centre).GetNorm2() <= sphere.Radius * sphere.Radius;
}

bool SegmentVsSphere(const Segment_Z& segment, const Sphere_Z& sphere, CollisionReport_Z& report) {
    // Not clamped here, because only the entry point has to lie on the segment. With the centre 5
    // ahead on the line and a radius of 2, the entry is at 3. From inside the sphere it would be
    // negative, which `IsWithin` refuses.
    const f32 nearest = (sphere.Centre - segment.Origin) * segment.Direction;
    const f32 halfChord2 = sphere.Radius * sphere.Radius - (segment.At(nearest) - sphere.Centre).GetNorm2();
    if (halfChord2 < 0) return false;
    const f32 distance = nearest - std::sqrt(halfChord2);
    if (!IsWithin(distance, segment, report)) return false;
    Vec3f normal = segment.At(distance) - sphere.Centre;
    normal.Normalize();
    return report.Set(distance, segment.At(distance), normal);
}

bool SegmentVsCylindre(const Segment_Z& segment, const Cylindre_Z& cylinder, CollisionReport_Z& report) {
    const WayAcross across(segment, cylinder.Base, cylinder.Axis);
    if (across.Misses(cylinder.Radius)) return false;

    const Cylindre_Z::Cap cap = cylinder.GetCapFacing(segment.Direction);
    if ((segment.Origin - cap.Centre) * cap.Normal > 0) {
        // The whole cylinder is behind the plane of this cap: a segment that doesn't reach the plane hits nothing.
        const f32 distance = GetWayToPlane(segment, 0, cap.Centre, cap.Normal);
        if (!IsWithin(distance, segment, report)) return false;
        // A crossing outside the disc is no miss yet: a slanting segment can still enter through
        // the side below, so the code goes on.
        if ((segment.At(distance) - cap.Centre).GetNorm2() < cylinder.Radius * cylinder.Radius)
            return report.Set(distance, segment.At(distance), cap.Normal);
    }

    Vec3f normal;
    // Negative when the segment starts within the cylinder's radius, so a start inside the
    // cylinder gives no hit.
    const f32 distance = across.Enters(cylinder.Radius, normal);
    if (!IsWithin(distance, segment, report)) return false;
    const f32 height = (segment.At(distance) - cylinder.Base) * cylinder.Axis;
    return height >= 0 && height <= cylinder.Height && report.Set(distance, segment.At(distance), normal);
}

namespace {
/// Where the line of a segment crosses a face of a box.
struct Crossing {
    f32 distance;
    Vec3f normal; ///< points against the direction of the line
};
} // namespace

/// Finds where the line of a segment enters and leaves a box; false when it misses the box.
static bool CrossBox(const Segment_Z& segment, const Box_Z& box, Crossing& in, Crossing& out) {
    const auto origin = ToArray(box.ToLocal(segment.Origin)), half = ToArray(box.HalfExtents);
    in = {-CollisionReport_Z::Nothing, VEC3F_NULL}, out = {CollisionReport_Z::Nothing, VEC3F_NULL};
    for (size_t i = 0; i < 3; ++i) {
        const f32 speed = box.Axis[i] * segment.Direction;
        // Parallel to this pair of faces, the line is either between them all the way or misses
        // the box. This also avoids dividing by 0.
        if (speed == 0) {
            if (Abs(origin[i]) > half[i]) return false;
            continue;
        }
        const f32 side = speed < 0 ? 1.0f : -1.0f; // the side that it comes from
        // With a half extent of 1, an origin at -5 and a speed of 1, `side` is -1, the line enters
        // at 4 and leaves at 6.
        const f32 enters = (side * half[i] - origin[i]) / speed, leaves = (-side * half[i] - origin[i]) / speed;
        if (enters > in.distance) in = {enters, box.Axis[i] * side};
        if (leaves < out.distance) out = {leaves, box.Axis[i] * side};
    }
    // The line is in the box only while it is between all three pairs of faces: from the last
    // entry to the first exit. If the exit comes first, it misses.
    return in.distance <= out.distance;
}

bool SegmentVsBox(const Segment_Z& segment, const Box_Z& box) {
    Crossing in, out;
    return CrossBox(segment, box, in, out) && out.distance >= 0 && in.distance <= segment.Length;
}

bool SegmentVsBox(const Segment_Z& segment, const Box_Z& box, CollisionReport_Z& report) {
    Crossing in, out;
    if (!CrossBox(segment, box, in, out)) return false;
    // A segment that starts inside hits the far face, and the normal points back into the box. If
    // the whole box is behind the start, `out` is negative too and the next check refuses it.
    const Crossing& hit = in.distance >= 0 ? in : out;
    return IsStrictlyWithin(hit.distance, segment, report) &&
           report.Set(hit.distance, segment.At(hit.distance), hit.normal);
}

bool SegmentVsTri(const Segment_Z& segment, const Vec3f& a, const Vec3f& b, const Vec3f& c, CollisionReport_Z& report) {
    Vec3f normal = (b - a) ^ (c - a);
    // The normal may have any length here, because its length cancels out in the division. The
    // root is thus only taken for segments that reach the plane. Triangles are hit from the front
    // only.
    const f32 distance = GetWayToPlane(segment, 0, a, normal);
    if (!IsWithin(distance, segment, report)) return false;
    const f32 length = normal.GetNorm();
    if (length <= NoLength) return false;
    normal = normal / length;
    const Vec3f point = segment.At(distance);
    return FindOuterEdge<3>({a, b, c}, normal, point, EdgeTolerance) < 0 && report.Set(distance, point, normal);
}

bool SegmentVsInfinySeg(const Segment_Z& segment, const Vec3f& a, const Vec3f& b, CollisionReport_Z& report) {
    Vec3f normal = (b - a) ^ VEC3F_UP;
    const f32 height = normal * (segment.Origin - a);
    // A segment parallel to the wall divides by 0. The result is infinite or not a number, and
    // `IsWithin` refuses both.
    const f32 distance = -height / (normal * segment.Direction);
    if (!IsWithin(distance, segment, report)) return false;
    if (!IsOverWall(a, b, VEC3F_UP, normal, segment.At(distance), EdgeTolerance)) return false;
    normal.Normalize();
    // The wall can be hit from both sides, so the normal is turned towards the side where the
    // segment starts.
    return report.Set(distance, segment.At(distance), height < 0 ? -normal : normal);
}

// ---- Spheres

/// Whether a segment comes within `reach` of a point; `offset` leads from its origin to that point.
static bool Passes(const Vec3f& offset, const Vec3f& direction, f32 length, f32 reach) {
    const f32 nearest = offset * direction, reach2 = reach * reach;
    // Rejects by distance from the endless line first; beyond either end, the distance to that end
    // decides. With length 4 and reach 1, a point 4.6 along and 0.9 aside passes this check, but
    // is 1.08 from the end and fails.
    if (!((direction * nearest - offset).GetNorm2() <= reach2)) return false;
    if (nearest < 0) return offset.GetNorm2() < reach2;
    return nearest <= length || (direction * length - offset).GetNorm2() < reach2;
}

bool SphereVsCapsule(const Sphere_Z& sphere, const Capsule_Z& capsule) {
    // Adding the radii reduces the test to a point against a segment.
    return Passes(sphere.Centre - capsule.Origin, capsule.Direction, capsule.Length, sphere.Radius + capsule.Radius);
}

/// Whether a segment comes within `reach` of a sphere's centre, seen from above: both are projected onto the ground
/// first.
static bool PassesOnGround(const Sphere_Z& sphere, const Segment_Z& segment, f32 reach) {
    const Segment_Z flat(OnGround(segment.Origin), OnGround(segment.GetEnd()));
    return Passes(OnGround(sphere.Centre) - flat.Origin, flat.Direction, flat.Length, reach);
}

bool CylinderSphereVsSegment(const Sphere_Z& sphere, const Segment_Z& segment) {
    return PassesOnGround(sphere, segment, sphere.Radius);
}

bool CylinderSphereVsCapsule(const Sphere_Z& sphere, const Capsule_Z& capsule) {
    return PassesOnGround(sphere, capsule, sphere.Radius + capsule.Radius);
}

bool SphereVsSphere(const Sphere_Z& sphere, const Sphere_Z& other, CollisionReport_Z& report) {
    if (!SphereVsSphere(sphere, other)) return false;
    const Vec3f way = sphere.Centre - other.Centre;
    const f32 length = way.GetNorm();
    // The distance runs from the sphere's centre to the other's surface, and is negative when the
    // centre is inside the other sphere.
    if (length - other.Radius > report.Dist) return false;
    const Vec3f normal = length > NoLength ? way / length : VEC3F_FRONT;
    return report.Set(length - other.Radius, other.Centre + normal * other.Radius, normal);
}

bool SphereVsCylindre(const Sphere_Z& sphere, const Cylindre_Z& cylinder, CollisionReport_Z& report) {
    const f32 height = (sphere.Centre - cylinder.Base) * cylinder.Axis;
    const Vec3f onAxis = cylinder.Base + cylinder.Axis * height;
    const f32 fromAxis = (sphere.Centre - onAxis).GetNorm();
    Vec3f outward, unused;
    if (fromAxis > NoLength)
        outward = (sphere.Centre - onAxis) / fromAxis;
    else
        cylinder.Axis.Get2OrthoVector(outward, unused); // on the axis, every direction leads out

    // `beyondCap` is signed: negative below the base, positive above the top and 0 in between.
    // `beyondSide` is negative within the radius.
    const f32 beyondCap = height - Clamp(height, 0.0f, cylinder.Height), beyondSide = fromAxis - cylinder.Radius;
    f32 distance = beyondSide;
    Vec3f normal = outward;
    if (beyondCap != 0) {
        // Adds up to the vector from the nearest point of the cylinder to the centre: 3 above the
        // top and 4 outside the side gives a distance of 5. Between the caps, the side is used
        // instead, even for a centre close to a cap.
        normal = cylinder.Axis * beyondCap + outward * Max(beyondSide, 0.0f);
        distance = normal.GetNorm();
        normal.Normalize();
    }
    return distance < sphere.Radius && distance <= report.Dist &&
           report.Set(distance, sphere.Centre - normal * distance, normal);
}

/// The vector from the nearest point of the box to a point; `local` is in the box's own coordinates.
static Vec3f GetExcess(const Box_Z& box, const Vec3f& local) {
    // An axis on which the point is within the box contributes 0. With half extents of 1, (3, 0.5,
    // -2) gives (2, 0, -1).
    return local - Min(Max(local, -box.HalfExtents), box.HalfExtents);
}

bool SphereVsBox(const Sphere_Z& sphere, const Box_Z& box) {
    return GetExcess(box, box.ToLocal(sphere.Centre)).GetNorm2() <= sphere.Radius * sphere.Radius;
}

namespace {
struct BoxTouch {
    bool inside;  ///< whether the centre of the sphere is inside, or almost
    f32 distance; ///< from the centre to the surface
    Vec3f normal;
};
} // namespace

static bool TouchBox(const Sphere_Z& sphere, const Box_Z& box, BoxTouch& touch) {
    // A squared distance, about 0.003 in length. Nearer than this, `excess` is too short to give a
    // reliable direction, so the nearest face supplies the normal.
    constexpr f32 OnSurface2 = 1e-5f;
    const Vec3f place = box.ToLocal(sphere.Centre), excess = GetExcess(box, place);
    const f32 distance2 = excess.GetNorm2();
    if (!(distance2 <= sphere.Radius * sphere.Radius)) return false;
    if (distance2 > OnSurface2) {
        const f32 distance = std::sqrt(distance2);
        touch = {false, distance,
                 (box.Axis[0] * excess.x + box.Axis[1] * excess.y + box.Axis[2] * excess.z) / distance};
        return true;
    }

    // The sphere gets out through the nearest face.
    const auto local = ToArray(place), half = ToArray(box.HalfExtents);
    size_t axis = 0;
    // Looks for the smallest gap to a face. Half extents (1, 2, 3) and a centre at (0.5, 1.8, 0)
    // leave gaps of 0.5, 0.2 and 3, so the second axis is taken.
    for (size_t i = 1; i < 3; ++i)
        if (half[i] - Abs(local[i]) < half[axis] - Abs(local[axis])) axis = i;
    const f32 side = local[axis] > 0 ? 1.0f : local[axis] < 0 ? -1.0f : 0.0f;
    touch = {true, half[axis] - Abs(local[axis]), box.Axis[axis] * side};
    return true;
}

bool SphereVsBox(const Sphere_Z& sphere, const Box_Z& box, CollisionReport_Z& report) {
    BoxTouch touch;
    if (!TouchBox(sphere, box, touch)) return false;
    // For a centre inside, the report gets a positive distance above the radius, while the contact
    // version below stores a negative one. With radius 1 and a gap of 0.4, `Dist` is 1.4 here and
    // -0.4 there.
    const f32 distance = touch.inside ? sphere.Radius + touch.distance : touch.distance;
    const f32 back = touch.inside ? sphere.Radius + touch.distance * 0.5f : touch.distance;
    return distance <= report.Dist && report.Set(distance, sphere.Centre - touch.normal * back, touch.normal);
}

bool SphereVsEdge(const Sphere_Z& sphere, const Vec3f& a, const Vec3f& b, CollisionReport_Z& report) {
    const Vec3f edge = b - a, flat = OnGround(edge);
    const f32 length2 = flat.GetNorm2();
    // Place along the edge as seen from above, from 0 at `a` to 1 at `b`. A vertical edge has no
    // length on the ground and uses `a`.
    const f32 along = length2 > 0 ? (sphere.Centre - a) * flat / length2 : 0;
    const Vec3f offset = sphere.Centre - (a + edge * along);
    // Above the edge, the nearest point rises with the sphere, so the edge acts like a wall
    // without a top. For an edge from (0,0,0) to (2,0,0) and a centre at (1,3,0.5), it is (1,3,0),
    // at a distance of 0.5. Below the edge, only the edge itself counts.
    const Vec3f nearest = a + edge * Clamp(along, 0.0f, 1.0f) + VEC3F_UP * Max(offset.y, 0.0f);
    const f32 distance2 = (sphere.Centre - nearest).GetNorm2();
    if (!(distance2 <= sphere.Radius * sphere.Radius)) return false;
    Vec3f normal = OnGround(offset);
    normal.CNormalize();
    // `report.Dist` is not compared first, so a touch replaces whatever hit the report holds.
    return report.Set(std::sqrt(distance2), nearest, normal);
}

// ---- Contacts

static bool Add(ColSphereResults& contacts, f32 distance, const Vec3f& point, const Vec3f& normal, u64 flags) {
    // `Node` and `Index` keep their defaults. Since `AddContact` makes room in a full array, this
    // can answer true every time.
    AddContact(contacts) = {.Point = point, .Dist = distance, .Normal = normal, .Flags = flags};
    return true;
}

static bool Add(ColSphereResults& contacts, const CollisionReport_Z& report, u64 flags) {
    return Add(contacts, report.Dist, Vec3f(report.Point), Vec3f(report.Normal), flags);
}

bool SphereVsSphere(const Sphere_Z& sphere, const Sphere_Z& other, ColSphereResults& contacts, u64 flags) {
    // A fresh report starts at `Nothing`, so earlier contacts can't suppress this one.
    CollisionReport_Z report;
    return SphereVsSphere(sphere, other, report) && Add(contacts, report, flags);
}

bool SphereVsCylindre(const Sphere_Z& sphere, const Cylindre_Z& cylinder, ColSphereResults& contacts, u64 flags) {
    CollisionReport_Z report;
    return SphereVsCylindre(sphere, cylinder, report) && Add(contacts, report, flags);
}

bool SphereVsBox(const Sphere_Z& sphere, const Box_Z& box, ColSphereResults& contacts, u64 flags) {
    BoxTouch touch;
    if (!TouchBox(sphere, box, touch)) return false;
    const f32 back = touch.inside ? (sphere.Radius + touch.distance) * 0.5f : touch.distance;
    return Add(contacts, touch.inside ? -touch.distance : touch.distance, sphere.Centre - touch.normal * back,
               touch.normal, flags);
}

bool AddTriangleContact(const Sphere_Z& sphere, const Face<3>& face, const Vec3f& normal, f32 height,
                        ColSphereResults& contacts, u64 flags) {
    const Vec3f below = sphere.Centre - normal * height;
    const s32 edge = FindOuterEdge(face, normal, below, 0);
    // This branch doesn't compare `height` with the radius, so the caller must have done that.
    if (edge < 0) return Add(contacts, height, below, normal, flags);
    if (height < 0) return false;

    const Vec3f &from = face[size_t(edge)], way = face[size_t(edge + 1) % 3] - from;
    const Vec3f nearest = from + way * Clamp((below - from) * way / way.GetNorm2(), 0.0f, 1.0f);
    const f32 distance = (sphere.Centre - nearest).GetNorm();
    // The contact keeps the face's normal even at an edge. A centre exactly in the plane gets 0
    // instead of its sideways distance.
    return distance <= sphere.Radius && Add(contacts, height == 0 ? 0 : distance, nearest, normal, flags);
}

bool SphereVsTri(const Sphere_Z& sphere, const Vec3f& a, const Vec3f& b, const Vec3f& c, ColSphereResults& contacts,
                 u64 flags) {
    const Vec3f normal = (b - a) ^ (c - a);
    const f32 scaledHeight = (sphere.Centre - a) * normal;
    if (!(scaledHeight > 0)) return false;
    const f32 length = normal.GetNorm();
    // `scaledHeight` is the height times the normal's length, so the radius is scaled to match: 2
    // with a length of 4 means a height of 0.5. A triangle with almost no area is left out before
    // the division.
    if (scaledHeight > sphere.Radius * length || length <= NoLength) return false;
    return AddTriangleContact(sphere, {a, b, c}, normal / length, scaledHeight / length, contacts, flags);
}
