/// The places where a rigid body touches the scenery or another body, and the tests that find them.
#pragma once

#include "BoxContacts.h"
#include "OverlapTests.h"

class PhysicObj_G;

/// How a surface behaves. When two bodies touch, the smaller value of each pair counts.
struct ContactCoefs_G {
    f32 grip = 1;         ///< nothing reads it
    f32 friction = 1;     ///< how much sliding speed it can take away, as a multiple of the approach speed
    f32 stiffness = 1000; ///< nothing reads it
    f32 absorption = 1;   ///< 0: a full bounce, 1: no bounce; negative: the contact doesn't push

    ContactCoefs_G With(const ContactCoefs_G& other) const {
        return {Min(grip, other.grip), Min(friction, other.friction), Min(stiffness, other.stiffness),
                Min(absorption, other.absorption)};
    }
};

/// A place where `Body` touches something. The normal points to `Body`, or to `Other` in the copy that a neighbour gets
/// (see PhysicObj_G::FindContacts).
struct Contact_G : PENETRATION {
    PhysicObj_G* Body;
    PhysicObj_G* Other; ///< null for the scenery
    Vec3f SurfaceSpeed; ///< the speed of a spinning surface; it only changes the direction of friction
    ContactCoefs_G Coefs;
};
constexpr s32 MaxContacts = 64; ///< the most that one body can have in a sub-step; further contacts are dropped

// These tests write a normal that points to the (first) sphere.
/// Whether the spheres overlap; false if they have the same centre. `out.Point` is on the far side of the first sphere,
/// as seen from the second.
bool CompColSphereVSSphere(const Sphere_Z& a, const Sphere_Z& b, PENETRATION& out);
bool DynSphereVsBox(const Sphere_Z& sphere, const FastBox_Z& box, PENETRATION& out);
bool SphereVsFastTriPen(const Sphere_Z& sphere, const CollisionFastTriangle_Z& triangle, PENETRATION& out,
                        bool onlyTest);

// Quick tests: false only when the two certainly don't touch.
bool FastSphereClipVsBox(const Sphere_Z& sphere, const FastBox_Z& box);
bool FastBoxClipVsBox(const FastBox_Z& a, const FastBox_Z& b);

/// The vector, shortened to `length` if it is longer.
inline Vec3f Shortened(const Vec3f& v, f32 length) {
    return v.GetNorm2() > length * length ? v * (length / v.GetNorm()) : v;
}
