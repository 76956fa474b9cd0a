/// The flight of a sphere during one step, from contact to contact: what thrown objects and flying pieces share.
#pragma once

#include "World_Z.h"

struct ObjectMoveSphereColl_Z {
    static constexpr f32 NoMotion = 1e-6f;
    static constexpr s32 MostContacts = 6;    ///< in one step; at the next one it stays where it is
    static constexpr f32 FloorSlope = 0.707f; ///< the upward part of a floor's normal, at least

    /// From `previous` to `wanted`, both taken along by `carriedBy`. The sphere's centre counts from the position.
    ObjectMoveSphereColl_Z(const Sphere_Z& body, const Vec3f& previous, const Vec3f& wanted, const Vec3f& carriedBy);

    /// `respond(hit)` hears of each contact, and answers true to end the flight there. Answers the last position.
    template <class Respond>
    Vec3f Fly(const World_Z& world, SeadZone_Z& zone, ColMasks masks, Respond respond) {
        for (s32 contacts = 0;; ++contacts) {
            ColLineResult_Z hit;
            if (!world.GetCollisionMovingSphere(zone, GetCapsule(), hit, masks)) return end;
            if (contacts == MostContacts) return end = start;
            if (respond(hit) || length <= 0) return end;
            start = end;
            end += direction * length;
        }
    }

    // For the response.
    /// The pass ends just short of the contact, and what is left of the way shrinks by it.
    void StopAt(const ColLineResult_Z& hit);
    /// Mirrors the velocity and the way that is left, each if it leads into the surface.
    void Reflect(Vec3f& velocity, const ColLineResult_Z& hit);
    /// The MoverFlags for a floor, a wall or a ceiling.
    static u64 GetContactFlags(const ColLineResult_Z& hit, f32 floorSlope = FloorSlope);
    /// Nothing comes to lie on the sphere of a thing.
    static bool IsFloor(const ColLineResult_Z& hit) { return hit.Normal.y >= FloorSlope && CanHold(hit); }
    static bool CanHold(const ColLineResult_Z& hit) { return !(hit.Flags & ColKind::LodSpheres); }

    Sphere_Z sphere;
    Vec3f direction;  ///< unit
    f32 length;       ///< left to go
    Vec3f start, end; ///< positions of this pass

private:
    Capsule_Z GetCapsule() const;
};
