/// A vertex of a mesh, packed: 1/1024 of a unit per step, so a mesh reaches up to 32 units to each side of its origin.
/// The meshes of a skin have finer steps (SkinGC_Z::StepsPerUnit).
#pragma once

#include "Math_Z.h"

struct Vec3f_S16_Z {
    static constexpr f32 StepsPerUnit = 1024.0f;
    static constexpr u32 FileSize = 6;

    s16 X, Y, Z;

    /// Coordinates outside the range wrap around.
    constexpr void Set(const Vec3f& v) { X = Pack(v.x), Y = Pack(v.y), Z = Pack(v.z); }
    constexpr Vec3f Get() const { return Vec3f(X, Y, Z) * (1.0f / StepsPerUnit); }

private:
    static constexpr s16 Pack(f32 value) { return s16(TruncToS32(value * StepsPerUnit + 0.5f)); }
};
