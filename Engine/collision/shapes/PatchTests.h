/// Tests against a patch that is cut into flat cells, and against the wall on a curve.
///
/// A cut patch of level N is one run of Vec4f. With A B above C D as the corners of a cell:
/// - (N + 1)^2 points, row by row. Their w is scratch space for `MovingSphereVsPatch`.
/// - N^2 cells, row by row, three entries each: the bounding sphere, the unit normals of A C D and of A D B. The w of
///   a normal is its length before it was normalised; 0 leaves the triangle out.
/// - 3 N^2 + 2 N edges, unit directions with the length in w: those along the first row; then for each row its left
///   edge and, for each cell, B to D, C to D and B to C.
#pragma once

#include "Collision_Z.h"

/// Hits only the front. Only a strictly nearer hit counts.
bool LineVsPatch(const Segment_Z& segment, const Vec4f* patch, CollisionReport_Z& report, s32 level);
/// Adds a contact for each triangle touched. The distance is negative if the sphere's centre is just behind the
/// triangle.
void SphereVsPatch(const Sphere_Z& sphere, const Vec4f* patch, ColSphereResults& contacts, s32 level, u64 flags);
bool MovingSphereVsPatch(const Capsule_Z& capsule, Vec4f* patch, CollisionReport_Z& report, s32 level);

/// Tests the wall that rises from a curve. The curve is cut into straight pieces, one for each `step` of its parameter.
/// If less than a step is left at the end, that part is left out.
bool LineVsSplineCollide(const Segment_Z& segment, const Vec3f (&curve)[4], CollisionReport_Z& report, f32 step);
