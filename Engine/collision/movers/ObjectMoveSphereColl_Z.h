/// The flight of a sphere during one step, from contact to contact. Thrown objects and flying pieces use it.
#pragma once

#include "World_Z.h"

struct ObjectMoveSphereColl_Z {
    static constexpr f32 NoMotion = 1e-6f;
    static constexpr s32 MostContacts = 6;    ///< in one step; at the next one the sphere stops
    static constexpr f32 FloorSlope = 0.707f; ///< the least upward part of a floor's normal

    /// Flies from `previous` to `wanted`, both moved by `carriedBy`. The centre of `body` is relative to the position.
    ObjectMoveSphereColl_Z(const Sphere_Z& body, const Vec3f& previous, const Vec3f& wanted, const Vec3f& carriedBy);

    /// Calls `respond(hit)` for each contact; true ends the flight there. Answers the last position.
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

    // ---- For `respond`
    /// Ends the way just short of the contact, and reduces the length that is left to go.
    void StopAt(const ColLineResult_Z& hit);
    /// Reflects the velocity and the direction off the surface, each only if it leads into it.
    void Reflect(Vec3f& velocity, const ColLineResult_Z& hit);
    /// The MoverFlags for a floor, a wall or a ceiling.
    static u64 GetContactFlags(const ColLineResult_Z& hit, f32 floorSlope = FloorSlope);
    /// Nothing comes to rest on a sphere of a thing.
    static bool IsFloor(const ColLineResult_Z& hit) { return hit.Normal.y >= FloorSlope && CanHold(hit); }
    static bool CanHold(const ColLineResult_Z& hit) { return !(hit.Flags & ColKind::LodSpheres); }

    Sphere_Z sphere;
    Vec3f direction;  ///< unit
    f32 length;       ///< left to go
    Vec3f start, end; ///< positions, from the last contact on

private:
    Capsule_Z GetCapsule() const;
};
