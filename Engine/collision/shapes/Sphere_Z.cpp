/*
 * Loads spheres and cylinders from their records and merges bounding volumes. Cylinders and boxes
 * are first replaced by a sphere around them, so all merging ends in `operator+=`.
 */
#include "Sphere_Z.h"
#include "Box_Z.h"
#include "DataReader_Z.h"

void Sphere_Z::Load(DataReader_Z& in) {
    Centre = in.V3();
    Radius = in.F32();
}

void Sphere_Z::Set(const Vec3f* points, s32 count) {
    if (count <= 0) return;
    Vec3f min = points[0], max = points[0];
    for (s32 i = 1; i < count; ++i) {
        min = Min(min, points[i]);
        max = Max(max, points[i]);
    }
    Centre = (min + max) * 0.5f;
    f32 farthest2 = 0.0f;
    for (s32 i = 0; i < count; ++i) farthest2 = Max(farthest2, (points[i] - Centre).GetNorm2());
    Radius = std::sqrt(farthest2);
}

Sphere_Z& Sphere_Z::operator+=(const Sphere_Z& other) {
    Vec3f way = other.Centre - Centre;
    f32 way2 = way.GetNorm2();
    // Centres this close give no usable direction, and the division by `distance` below would fail
    // at 0.
    if (way2 <= 1e-12f) {
        Radius = Max(Radius, other.Radius);
        return *this;
    }
    f32 distance = std::sqrt(way2);
    if (Radius > distance + other.Radius) return *this;
    if (other.Radius > distance + Radius) return *this = other;
    // The new sphere spans both from end to end. Radii 1 and 2 at distance 5 give radius 4, and
    // the centre moves by 3.
    f32 radius = (Radius + distance + other.Radius) * 0.5f;
    Centre += way * ((radius - Radius) / distance);
    Radius = radius;
    return *this;
}

Sphere_Z Sphere_Z::operator+(const Cylindre_Z& cylinder) const { return *this + cylinder.GetSphere(); }
Sphere_Z Sphere_Z::operator+(const Box_Z& box) const { return *this + box.GetSphere(); }

Sphere_Z operator*(const Mat4x4& m, const Sphere_Z& s) { return {m * s.Centre, s.Radius * m.Row(0).GetNorm()}; }

void Cylindre_Z::Load(DataReader_Z& in) {
    Base = in.V3();
    Height = in.F32();
    Axis = in.V3();
    Radius = in.F32();
    in.Skip(4);
}

Sphere_Z Cylindre_Z::GetSphere() const {
    f32 half = Height * 0.5f;
    // Reaches the rims of both caps: height 6 and radius 4 give radius 5.
    return {Base + Axis * half, std::sqrt(half * half + Radius * Radius)};
}
