#include "PatchTests.h"
#include "Bezier_Z.h"
#include "Faces.h"
#include "OverlapTests.h"
#include "SweepTests.h"

namespace {
struct Cell {
    s32 a, b, c, d; ///< indices of the corners
    Sphere_Z bounds;
    Vec4f normals[2];
};
} // namespace

template <class Visit>
static void ForEachCell(const Vec4f* patch, s32 level, Visit visit) {
    const s32 side = level + 1;
    const Vec4f* cell = patch + side * side;
    for (s32 row = 0; row < level; ++row)
        for (s32 a = row * side; a < row * side + level; ++a, cell += 3)
            visit(Cell{a, a + 1, a + side, a + side + 1, {Vec3f(cell[0]), cell[0].w}, {cell[1], cell[2]}});
}

using CellCorners = s32[2][3];

/// Calls `visit(face, normal)` for those of a cell's two triangles that have a normal.
template <class Visit>
static void ForTriangles(const Vec4f* patch, const Cell& cell, const CellCorners& corners, Visit visit) {
    for (s32 i = 0; i < 2; ++i)
        if (cell.normals[i].w != 0)
            visit(Face<3>{Vec3f(patch[corners[i][0]]), Vec3f(patch[corners[i][1]]), Vec3f(patch[corners[i][2]])},
                  Vec3f(cell.normals[i]));
}
template <class Visit>
static void ForTriangles(const Vec4f* patch, const Cell& cell, Visit visit) {
    ForTriangles(patch, cell, {{cell.a, cell.c, cell.d}, {cell.a, cell.d, cell.b}}, visit);
}

static bool HitsFace(const Segment_Z& way, f32 radius, const Face<3>& face, const Vec3f& normal, f32 tolerance,
                     CollisionReport_Z& report) {
    const f32 distance = GetWayToPlane(way, radius, face[0], normal);
    return IsStrictlyWithin(distance, way, report) && FindOuterEdge(face, normal, way.At(distance), tolerance) < 0 &&
           report.Set(distance, way.At(distance), normal);
}

bool LineVsPatch(const Segment_Z& segment, const Vec4f* patch, CollisionReport_Z& report, s32 level) {
    bool hit = false;
    ForEachCell(patch, level, [&](const Cell& cell) {
        ForTriangles(patch, cell, [&](const Face<3>& face, const Vec3f& normal) {
            hit |= HitsFace(segment, 0, face, normal, 0, report);
        });
    });
    return hit;
}

void SphereVsPatch(const Sphere_Z& sphere, const Vec4f* patch, ColSphereResults& contacts, s32 level, u64 flags) {
    ForEachCell(patch, level, [&](const Cell& cell) {
        if (!SphereVsSphere(sphere, cell.bounds)) return;
        ForTriangles(patch, cell, [&](const Face<3>& face, const Vec3f& normal) {
            const f32 height = normal * (sphere.Centre - face[0]);
            if (Abs(height) <= sphere.Radius) AddTriangleContact(sphere, face, normal, height, contacts, flags);
        });
    });
}

/// Sweeps the sphere to the edges that belong to a point marked by MovingSphereVsPatch.
static bool SweepToEdges(const Capsule_Z& capsule, const Vec4f* patch, CollisionReport_Z& report, s32 level) {
    const s32 side = level + 1;
    const Vec4f* edge = patch + side * side + 3 * level * level;
    bool hit = false;
    const auto next = [&](s32 owner, s32 start) {
        if (patch[owner].w != 0) hit |= MovingSphereVsDirEdge(capsule, Vec3f(patch[start]), *edge, report);
        ++edge;
    };
    for (s32 a = 0; a < level; ++a) next(a, a);
    for (s32 first = 0; first < level * side; first += side) {
        next(first, first);
        for (s32 a = first; a < first + level; ++a) next(a, a + 1), next(a, a + side), next(a, a + 1);
    }
    return hit;
}

bool MovingSphereVsPatch(const Capsule_Z& capsule, Vec4f* patch, CollisionReport_Z& report, s32 level) {
    // Mark the corners of each cell in their w: 1 if the sphere comes near the cell, otherwise 0. Later cells may
    // overwrite the marks of the other corners, but not that of corner A. So corner A keeps the mark of its own cell.
    ForEachCell(patch, level, [&](const Cell& cell) {
        patch[cell.a].w = patch[cell.b].w = patch[cell.c].w = patch[cell.d].w = SphereVsCapsule(cell.bounds, capsule);
    });

    bool hit = false;
    for (s32 i = 0; i < (level + 1) * (level + 1); ++i)
        if (patch[i].w != 0) hit |= MovingSphereVsVertex(capsule, Vec3f(patch[i]), report);
    hit |= SweepToEdges(capsule, patch, report, level);

    // Unlike the other tests, this one cuts a cell into triangles along the edge from B to C, which was tested above.
    ForEachCell(patch, level, [&](const Cell& cell) {
        if (patch[cell.a].w == 0) return;
        ForTriangles(patch, cell, {{cell.a, cell.c, cell.b}, {cell.b, cell.c, cell.d}},
                     [&](const Face<3>& face, const Vec3f& normal) {
                         hit |= HitsFace(capsule, capsule.Radius, face, normal, EdgeTolerance, report);
                     });
    });
    return hit;
}

bool LineVsSplineCollide(const Segment_Z& segment, const Vec3f (&curve)[4], CollisionReport_Z& report, f32 step) {
    bool hit = false;
    Vec3f from = curve[0];
    for (f32 t = step; t <= 1 && step > 0; t += step) {
        const Vec3f to = BezierCurve_Z{{curve[0], curve[1], curve[2], curve[3]}}.At(t);
        hit |= SegmentVsInfinySeg(segment, std::exchange(from, to), to, report);
    }
    return hit;
}
