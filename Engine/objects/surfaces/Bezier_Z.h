/// Cubic Bézier curves and the patches made of them.
/// A curve that is cut into equal steps gives the same points, bit for bit, from either end: patches that share an edge
/// meet without a crack.
#pragma once

#include "Math_Z.h"

struct BezierCurve_Z {
    Vec3f P[4]; ///< start, two control points, end

    Vec3f At(f32 t) const { return Mix(1 - t, t); }
    /// The point after `step` of `nbSteps` equal steps of the parameter.
    Vec3f AtStep(s32 step, s32 nbSteps) const {
        return Mix(f32(nbSteps - step) / f32(nbSteps), f32(step) / f32(nbSteps));
    }
    BezierCurve_Z MovedBy(const Mat4x4& m) const { return {m * P[0], m * P[1], m * P[2], m * P[3]}; }

private:
    Vec3f Mix(f32 s, f32 t) const {
        const f32 inner = 3 * (s * t);
        return (P[0] * (s * s * s) + P[3] * (t * t * t)) + (P[1] * (inner * s) + P[2] * (inner * t));
    }
};

/// The control net of a patch, row by row. U runs along a row, V from row to row; the front is the side of V x U.
struct QuadCtrlPoint_Z {
    Vec4f P[4][4];

    /// Calls `visit(row, column, point)` for the corners of `cellsU` x `cellsV` cells, row by row.
    template <class Visit>
    void ForGrid(s32 cellsU, s32 cellsV, Visit visit) const {
        BezierCurve_Z columns[4];
        for (s32 c = 0; c < 4; ++c)
            for (s32 r = 0; r < 4; ++r) columns[c].P[r] = Vec3f(P[r][c]);
        for (s32 r = 0; r <= cellsV; ++r) {
            BezierCurve_Z row;
            for (s32 c = 0; c < 4; ++c) row.P[c] = columns[c].AtStep(r, cellsV);
            for (s32 c = 0; c <= cellsU; ++c) visit(r, c, row.AtStep(c, cellsU));
        }
    }
};
