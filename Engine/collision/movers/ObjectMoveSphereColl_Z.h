/// The flight of a sphere during one step, from contact to contact. It moves thrown objects, and the objects of an
/// ObjectsMove_Z that have a sphere.
#pragma once

#include "World_Z.h"

struct ObjectMoveSphereColl_Z {
    static constexpr f32 NoMotion = 1e-6f;
    static constexpr s32 MostContacts = 6;    ///< per step; one more stops the sphere
    static constexpr f32 FloorSlope = 0.707f; ///< the smallest `y` of a floor's normal

    /// Prepares a flight from `previous` to `wanted`. `carriedBy` is how far moving ground has carried the sphere in
    /// this step: both ends of the flight are shifted by it. The centre of `body` is relative to the position.
    ObjectMoveSphereColl_Z(const Sphere_Z& body, const Vec3f& previous, const Vec3f& wanted, const Vec3f& carriedBy);

    /// Calls `respond(hit)` for each contact. If that answers true, the flight ends there. Answers the final position.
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
    /// Sets `end` to just before the contact, and reduces the length that is left to go.
    void StopAt(const ColLineResult_Z& hit);
    /// Reflects the velocity and the direction of flight off the surface: each of them only if it leads into the
    /// surface.
    void Reflect(Vec3f& velocity, const ColLineResult_Z& hit);
    /// The MoverFlags that tell whether a hit was on a floor, a wall or a ceiling.
    static u64 GetContactFlags(const ColLineResult_Z& hit, f32 floorSlope = FloorSlope);
    /// Whether the hit is on a floor. The spheres of things don't count as floors.
    static bool IsFloor(const ColLineResult_Z& hit) { return hit.Normal.y >= FloorSlope && CanHold(hit); }
    static bool CanHold(const ColLineResult_Z& hit) { return !(hit.Flags & ColKind::LodSpheres); }

    Sphere_Z sphere;
    Vec3f direction;  ///< unit
    f32 length;       ///< left to go
    Vec3f start, end; ///< where the part of the flight after the last contact begins and ends

private:
    Capsule_Z GetCapsule() const;
};
