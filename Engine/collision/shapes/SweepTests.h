/// A moving sphere against one shape: its first contact.
///
/// A test answers true when it has overwritten the report: `Point` is the centre of the sphere at the contact, `Normal`
/// points from the shape to it. Hits that are farther away than the report's `Dist` are ignored.
///
/// A sphere that overlaps the shape from the start hits it at distance 0. There is no such hit if the sphere is moving
/// away, if the shape is a cylinder, or if the sphere's centre is behind a face or deep in a box.
#pragma once

#include "Collision_Z.h"

bool MovingSphereVsSphere(const Capsule_Z& capsule, const Sphere_Z& sphere, CollisionReport_Z& report);
bool MovingSphereVsVertex(const Capsule_Z& capsule, const Vec3f& vertex, CollisionReport_Z& report);
bool MovingSphereVsBox(const Capsule_Z& capsule, const Box_Z& box, CollisionReport_Z& report);
/// Only a strictly nearer hit counts.
bool MovingSphereVsCylindre(const Capsule_Z& capsule, const Cylindre_Z& cylinder, CollisionReport_Z& report);

// ---- Edges, without their end points
bool MovingSphereVsEdge(const Capsule_Z& capsule, const Vec3f& a, const Vec3f& b, CollisionReport_Z& report);
/// `way`: the unit direction, with the length in w.
bool MovingSphereVsDirEdge(const Capsule_Z& capsule, const Vec3f& start, const Vec4f& way, CollisionReport_Z& report);
/// Tests the upright edge of a wall, which has no upper end.
bool MovingSphereVsEdgeInfinyUp(const Capsule_Z& capsule, const Segment_Z& edge, CollisionReport_Z& report);

// ---- Faces, without their edges
/// Hits only the front, the side of (b - a) x (c - a).
bool MovingSphereVsTri(const Capsule_Z& capsule, const Vec3f& a, const Vec3f& b, const Vec3f& c,
                       CollisionReport_Z& report);
bool MovingSphereVsQuad(const Capsule_Z& capsule, const Vec3f& a, const Vec3f& b, const Vec3f& c, const Vec3f& d,
                        CollisionReport_Z& report);
/// Hits either side of the wall that rises from an edge in the direction `up` and has no upper end.
bool MovingSphereVsFaceInfinyUp(const Capsule_Z& capsule, Vec3f a, Vec3f b, const Vec3f& up, CollisionReport_Z& report);
