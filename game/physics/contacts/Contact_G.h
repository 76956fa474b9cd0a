/// Where a rigid body touches the scenery or another body, and the tests that find such places.
#pragma once

#include "BoxContacts.h"
#include "OverlapTests.h"

class PhysicObj_G;

/// How a surface behaves. Of two that meet, the lesser numbers count.
struct ContactCoefs_G {
    f32 grip = 1;         ///< only carried
    f32 friction = 1;     ///< sliding loses at most so many times the speed of the approach
    f32 stiffness = 1000; ///< only carried
    f32 absorption = 1;   ///< 0: a full bounce, 1: none; negative: the contact does nothing

    ContactCoefs_G With(const ContactCoefs_G& other) const {
        return {Min(grip, other.grip), Min(friction, other.friction), Min(stiffness, other.stiffness),
                Min(absorption, other.absorption)};
    }
};

/// Its normal points to `Body`.
struct Contact_G : PENETRATION {
    PhysicObj_G* Body;
    PhysicObj_G* Other; ///< null: the scenery
    Vec3f SurfaceSpeed; ///< of a surface that spins; it only turns the direction of friction
    ContactCoefs_G Coefs;
};
constexpr s32 MaxContacts = 64; ///< of one body in one sub-step; further ones are dropped

// The normal points to the (first) sphere.
/// Spheres around one point don't meet. The point lies on the far side of the first.
bool CompColSphereVSSphere(const Sphere_Z& a, const Sphere_Z& b, PENETRATION& out);
bool DynSphereVsBox(const Sphere_Z& sphere, const FastBox_Z& box, PENETRATION& out);
bool SphereVsFastTriPen(const Sphere_Z& sphere, const CollisionFastTriangle_Z& triangle, PENETRATION& out,
                        bool onlyTest);

// Cheap: false when they surely are apart.
bool FastSphereClipVsBox(const Sphere_Z& sphere, const FastBox_Z& box);
bool FastBoxClipVsBox(const FastBox_Z& a, const FastBox_Z& b);

/// No longer than that.
inline Vec3f Shortened(const Vec3f& v, f32 length) {
    return v.GetNorm2() > length * length ? v * (length / v.GetNorm()) : v;
}
