/// The volume and the inertia of a thing that is made of spheres and boxes.
#pragma once

#include "Box_Z.h"
#include <span>

constexpr Mat3x3 Diagonal(f32 value) { return {{{value, 0, 0}, {0, value, 0}, {0, 0, value}}}; }

struct BodyInertia {
    Mat3x3 tensor = Diagonal(1), inverse = Diagonal(1);
};

/// The volume of all the shapes, which is never 0. Where shapes overlap, the volume counts twice.
f32 VolumeOf(std::span<const Sphere_Z> spheres, std::span<const Box_Z> boxes);
/// The inertia about the origin. Shapes without volume are ignored; when there are no others, the inertia is the
/// identity.
BodyInertia InertiaOf(std::span<const Sphere_Z> spheres, std::span<const Box_Z> boxes, f32 mass);
