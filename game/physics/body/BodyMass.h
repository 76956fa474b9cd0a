/// How hard it is to turn something made of spheres and boxes.
#pragma once

#include "Box_Z.h"
#include <span>

constexpr Mat3x3 Diagonal(f32 value) { return {{{value, 0, 0}, {0, value, 0}, {0, 0, value}}}; }

struct BodyInertia {
    Mat3x3 tensor = Diagonal(1), inverse = Diagonal(1);
};

/// Never 0. Where shapes overlap, both count.
f32 VolumeOf(std::span<const Sphere_Z> spheres, std::span<const Box_Z> boxes);
/// About the origin. Shapes without volume are left out; with none left it is the identity.
BodyInertia InertiaOf(std::span<const Sphere_Z> spheres, std::span<const Box_Z> boxes, f32 mass);
