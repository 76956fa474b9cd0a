/// The round bounding volumes: sphere and cylinder.
#pragma once

#include "Math_Z.h"

class DataReader_Z;
struct Box_Z;
struct Cylindre_Z;

struct Sphere_Z {
    Vec3f Centre;
    f32 Radius;

    static constexpr u32 FileSize = 16;
    Sphere_Z() = default;
    constexpr Sphere_Z(const Vec3f& centre, f32 radius) : Centre(centre), Radius(radius) {}
    /// The record: centre, radius.
    void Load(DataReader_Z& in);
    /// Puts the sphere around `count` points; without points it stays as it is.
    void Set(const Vec3f* points, s32 count);

    /// Grows until it contains `other`, too.
    Sphere_Z& operator+=(const Sphere_Z& other);
    Sphere_Z operator+(const Sphere_Z& other) const { return Sphere_Z(*this) += other; }
    Sphere_Z operator+(const Cylindre_Z& cylinder) const;
    Sphere_Z operator+(const Box_Z& box) const;
    void Add(const Vec3f& point) { *this += Sphere_Z(point, 0.0f); }
};
/// The matrix must scale all axes equally.
Sphere_Z operator*(const Mat4x4& m, const Sphere_Z& s);

/// A finite cylinder around any axis.
struct Cylindre_Z {
    Vec3f Base; ///< centre of the first cap
    f32 Height;
    Vec3f Axis; ///< unit, towards the second cap
    f32 Radius;

    static constexpr u32 FileSize = 36;
    /// The record: base, height, axis, radius, and a 1.0 that isn't used.
    void Load(DataReader_Z& in);
    Sphere_Z GetSphere() const;

    struct Cap {
        Vec3f Centre;
        Vec3f Normal; ///< outward
    };
    /// The cap that something moving in this direction could run into.
    Cap GetCapFacing(const Vec3f& direction) const {
        return direction * Axis > 0 ? Cap{Base, -Axis} : Cap{Base + Axis * Height, Axis};
    }
};
