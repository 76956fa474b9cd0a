/*
 * Computes the parts of a sphere's flight: the constructor sets the first, StopAt cuts it short at
 * a contact, and Reflect turns the direction in which Fly continues.
 */
#include "ObjectMoveSphereColl_Z.h"

ObjectMoveSphereColl_Z::ObjectMoveSphereColl_Z(const Sphere_Z& body, const Vec3f& previous, const Vec3f& wanted,
                                               const Vec3f& carriedBy)
    : sphere(body), direction(wanted - previous + carriedBy), length(direction.GetNorm()), start(previous + carriedBy),
      end(wanted + carriedBy) {
    // The length has been taken from the direction before this makes it a unit vector.
    direction.Normalize();
}

Capsule_Z ObjectMoveSphereColl_Z::GetCapsule() const {
    Capsule_Z capsule;
    capsule.Origin = start + sphere.Centre;
    capsule.Direction = direction;
    capsule.Length = length;
    capsule.Radius = sphere.Radius;
    return capsule;
}

void ObjectMoveSphereColl_Z::StopAt(const ColLineResult_Z& hit) {
    constexpr f32 Clearance = 0.01f;
    end = Vec3f(hit.Point) - sphere.Centre + Vec3f(hit.Normal) * Clearance;
    // Measured from the start of this part, so it must run before Fly moves `start`. With 5 left
    // and a stop 2 away, 3 remain.
    length -= (end - start).GetNorm();
}

void ObjectMoveSphereColl_Z::Reflect(Vec3f& velocity, const ColLineResult_Z& hit) {
    const Vec3f normal(hit.Normal);
    // A velocity of (1, -2, 0) on a floor with normal (0, 1, 0) has `inwards` -2 and becomes (1,
    // 2, 0).
    for (Vec3f* vector : {&velocity, &direction})
        if (const f32 inwards = *vector * normal; inwards < 0) *vector -= normal * (2 * inwards);
}

u64 ObjectMoveSphereColl_Z::GetContactFlags(const ColLineResult_Z& hit, f32 floorSlope) {
    if (hit.Normal.y < -floorSlope) return MoverFlag::HitCeiling;
    if (hit.Normal.y > floorSlope) return MoverFlag::HitFloor | MoverFlag::OnGround;
    return MoverFlag::Repelled;
}
