/// Matrices in the graphics processor's form: a point is a column on the right, the last column is the translation, and
/// the camera looks along -z.
#pragma once

#include "NumberTypes.h"

struct GXVec {
    f32 x, y, z;
};

struct GXMatrix34 {
    f32 rows[3][4];
    bool operator==(const GXMatrix34&) const = default;
};

struct GXMatrix44 {
    f32 rows[4][4];
    bool operator==(const GXMatrix44&) const = default;
};

inline constexpr GXMatrix34 IdentityMatrix34 = {{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}}};

/// An orthographic projection. In clip space, the corner (left, bottom) is at -1 and (right, top) at 1. Depth runs from
/// -1 at z = -near to 0 at z = -far.
constexpr GXMatrix44 C_MTXOrtho(f32 top, f32 bottom, f32 left, f32 right, f32 near, f32 far) {
    const f32 width = right - left, height = top - bottom, depth = far - near;
    return {{{2 / width, 0, 0, -(right + left) / width},
             {0, 2 / height, 0, -(top + bottom) / height},
             {0, 0, -1 / depth, -far / depth},
             {0, 0, 0, 1}}};
}

constexpr GXVec rotateDirection(const GXMatrix34& m, const GXVec& v) {
    const auto row = [&](const f32(&r)[4]) { return r[0] * v.x + r[1] * v.y + r[2] * v.z; };
    return {row(m.rows[0]), row(m.rows[1]), row(m.rows[2])};
}

constexpr GXVec transformPoint(const GXMatrix34& m, const GXVec& p) {
    const GXVec turned = rotateDirection(m, p);
    return {turned.x + m.rows[0][3], turned.y + m.rows[1][3], turned.z + m.rows[2][3]};
}

/// The matrix that transforms the normals of a surface whose points are transformed by `m`. It has no translation. If
/// `m` has no inverse, the answer is `m` itself.
constexpr GXMatrix34 inverseTranspose(const GXMatrix34& m) {
    GXMatrix34 result = {};
    f32 determinant = 0;
    for (int row = 0; row < 3; row++) {
        const f32* next = m.rows[(row + 1) % 3];
        const f32* last = m.rows[(row + 2) % 3];
        for (int column = 0; column < 3; column++) {
            const int a = (column + 1) % 3, b = (column + 2) % 3;
            result.rows[row][column] = next[a] * last[b] - next[b] * last[a];
            determinant += row == 0 ? m.rows[0][column] * result.rows[0][column] : 0;
        }
    }
    if (determinant == 0) return m;
    for (auto& row : result.rows) {
        for (f32& value : row) value /= determinant;
    }
    return result;
}
