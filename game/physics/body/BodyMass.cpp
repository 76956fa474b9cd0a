/*
 * Derives volume and inertia from a body's spheres and boxes, using ODE's mass functions.
 * InertiaOf gives all shapes one density, sums their inertia about the body's origin, and scales
 * the sum to the wanted mass.
 */
#include "BodyMass.h"
#include <ode/ode.h>

static f32 VolumeOf(const Sphere_Z& sphere) {
    const f32 radius = Max(sphere.Radius, 0.0f);
    return 1.33f * 3.14f * radius * radius * radius; // only roughly a sphere's volume, but densities are tuned to it
}

static f32 VolumeOf(const Box_Z& box) {
    const Vec3f size = Max(box.HalfExtents, VEC3F_NULL) * 2;
    return size.x * size.y * size.z;
}

f32 VolumeOf(std::span<const Sphere_Z> spheres, std::span<const Box_Z> boxes) {
    // Starts above 0 so that InertiaOf can divide by the result even without shapes.
    f32 volume = 0.0001f;
    for (const Sphere_Z& sphere : spheres) volume += VolumeOf(sphere);
    for (const Box_Z& box : boxes) volume += VolumeOf(box);
    return volume;
}

static void AddAt(dMass& sum, dMass& part, const Vec3f& centre) {
    // Inertias can only be added about a common point, so the part is first moved from its own
    // centre to the body's origin.
    dMassTranslate(&part, centre.x, centre.y, centre.z);
    dMassAdd(&sum, &part);
}

static Mat3x3 Narrowed(const dMatrix3 wide) {
    Mat3x3 narrow;
    for (s32 row = 0; row < 3; ++row)
        for (s32 column = 0; column < 3; ++column) narrow.m[row][column] = f32(wide[row * 4 + column]);
    return narrow;
}

BodyInertia InertiaOf(std::span<const Sphere_Z> spheres, std::span<const Box_Z> boxes, f32 mass) {
    const dReal density = 1 / VolumeOf(spheres, boxes);
    dMass sum, part;
    dMassSetZero(&sum);
    for (const Sphere_Z& sphere : spheres) {
        if (!(VolumeOf(sphere) > 0)) continue;
        dMassSetSphere(&part, density, sphere.Radius);
        AddAt(sum, part, sphere.Centre);
    }
    for (const Box_Z& box : boxes) {
        if (!(VolumeOf(box) > 0)) continue;
        const Vec3f size = box.HalfExtents * 2, *axis = box.Axis;
        const dMatrix3 axesAsColumns = {axis[0].x, axis[1].x, axis[2].x, 0, //
                                        axis[0].y, axis[1].y, axis[2].y, 0, //
                                        axis[0].z, axis[1].z, axis[2].z, 0};
        dMassSetBox(&part, density, size.x, size.y, size.z);
        // Turned while still centred on the origin; after the translation, the turn would swing
        // the box's centre around, too.
        dMassRotate(&part, axesAsColumns);
        AddAt(sum, part, box.Centre);
    }
    if (!(sum.mass > 0)) return {};
    // Only the shapes' shares of the volume matter: of two equal spheres in a body of mass 50,
    // each gets 25.
    dMassAdjust(&sum, mass);

    dMatrix3 inverse;
    // If the inversion fails, both matrices become the identity, so they still match.
    if (!dInvertPDMatrix(sum.I, inverse, 3)) return {};
    return {Narrowed(sum.I), Narrowed(inverse)};
}
