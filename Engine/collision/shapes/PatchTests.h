/// Tests against a surface patch that is cut into flat cells, and against the wall that rises from a curve.
///
/// A patch of level N has N x N cells. The corners of a cell are A and B in one row of points, C and D in the next row:
///
///     A B
///     C D
///
/// The patch is stored as an array of Vec4f:
/// - (N + 1)^2 points, row by row. Their w is scratch space for `MovingSphereVsPatch`.
/// - N^2 cells, row by row, with three entries each: the bounding sphere, the unit normal of the triangle A C D, and
///   that of A D B. The w of a normal is its length before it was normalised. If it is 0, the triangle's face isn't
///   tested.
/// - 3 N^2 + 2 N edges: unit directions, with the length in w. First come the edges along the first row of points. Then
///   come, for each row of cells, its left edge and three edges of each cell: B to D, C to D and B to C.
///
/// `MovingSphereVsPatch` cuts a cell along the diagonal from B to C. It is the only test that uses the edges. The other
/// tests cut a cell along the diagonal from A to D.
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
