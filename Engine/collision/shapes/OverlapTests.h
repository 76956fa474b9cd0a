/// Tests of a segment, a sphere or a point against one shape.
///
/// A test with a report answers true when it has overwritten `Point`, `Normal` and `Dist`. It takes a hit up to the
/// report's `Dist`, so that one report keeps the nearest of many tests. Tests that take only the two shapes answer
/// whether these touch.
#pragma once

#include "Collision_Z.h"

constexpr f32 BoundsSlack = 0.0005f;

/// Makes bounds a little larger for line casts. Otherwise, because of rounding, a line that hits the corner of
/// something could miss its bounds.
inline Sphere_Z Loosen(const Sphere_Z& bounds) { return {bounds.Centre, bounds.Radius + BoundsSlack}; }
inline Box_Z Loosen(Box_Z bounds) {
    bounds.HalfExtents += VEC3F_ONE * BoundsSlack;
    return bounds;
}

// ---- Segments: the hit is where they enter. With a report, a segment that starts inside a sphere or a cylinder hits
// nothing.
bool SegmentVsSphere(const Segment_Z& segment, const Sphere_Z& sphere);
bool SegmentVsSphere(const Segment_Z& segment, const Sphere_Z& sphere, CollisionReport_Z& report);
bool SegmentVsCylindre(const Segment_Z& segment, const Cylindre_Z& cylinder, CollisionReport_Z& report);
bool SegmentVsBox(const Segment_Z& segment, const Box_Z& box);
/// If the segment starts inside, the hit is where it leaves the box. Only a strictly nearer hit counts.
bool SegmentVsBox(const Segment_Z& segment, const Box_Z& box, CollisionReport_Z& report);
/// Hits only the front, the side of (b - a) x (c - a).
bool SegmentVsTri(const Segment_Z& segment, const Vec3f& a, const Vec3f& b, const Vec3f& c, CollisionReport_Z& report);
/// Hits either side of the wall that rises from an edge and has no upper end.
bool SegmentVsInfinySeg(const Segment_Z& segment, const Vec3f& a, const Vec3f& b, CollisionReport_Z& report);

// ---- Spheres: if the centre is outside, the report gets the shape's nearest point and the distance to it
/// Spheres that only just touch don't overlap.
inline bool SphereVsSphere(const Sphere_Z& sphere, const Sphere_Z& other) {
    const f32 reach = sphere.Radius + other.Radius;
    return (sphere.Centre - other.Centre).GetNorm2() < reach * reach;
}
bool SphereVsSphere(const Sphere_Z& sphere, const Sphere_Z& other, CollisionReport_Z& report);
bool SphereVsCylindre(const Sphere_Z& sphere, const Cylindre_Z& cylinder, CollisionReport_Z& report);
bool SphereVsBox(const Sphere_Z& sphere, const Box_Z& box);
/// If the sphere's centre is inside the box, the distance is how far the sphere has to move until it is out.
bool SphereVsBox(const Sphere_Z& sphere, const Box_Z& box, CollisionReport_Z& report);
/// Tests the wall that rises from an edge and has no upper end. Overwrites the report even if that holds a nearer hit.
bool SphereVsEdge(const Sphere_Z& sphere, const Vec3f& a, const Vec3f& b, CollisionReport_Z& report);
bool SphereVsCapsule(const Sphere_Z& sphere, const Capsule_Z& capsule);

/// Ignores heights: the sphere stands for a vertical cylinder without ends.
bool CylinderSphereVsSegment(const Sphere_Z& sphere, const Segment_Z& segment);
bool CylinderSphereVsCapsule(const Sphere_Z& sphere, const Capsule_Z& capsule);

inline bool PointVsBox(const Vec3f& point, const Box_Z& box) { return box.Inside(point); }

// ---- These tests add the sphere's contact with the other shape to `contacts`. They answer false when there is none.
// The contact is in the same space as the shapes. It gets `flags`, but no node.
bool SphereVsSphere(const Sphere_Z& sphere, const Sphere_Z& other, ColSphereResults& contacts, u64 flags);
bool SphereVsCylindre(const Sphere_Z& sphere, const Cylindre_Z& cylinder, ColSphereResults& contacts, u64 flags);
/// If the sphere's centre is inside the box, the distance is negative.
bool SphereVsBox(const Sphere_Z& sphere, const Box_Z& box, ColSphereResults& contacts, u64 flags);
/// Touches only the front. The normal is the triangle's own, even at its edges.
bool SphereVsTri(const Sphere_Z& sphere, const Vec3f& a, const Vec3f& b, const Vec3f& c, ColSphereResults& contacts,
                 u64 flags);
