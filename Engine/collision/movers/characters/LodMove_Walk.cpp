// How a character's body follows the ground and is pushed out of things.
#include "ABC_Message_Engine.h"
#include "Agent_Z.h"
#include "Globals_Z.h"
#include "LodMove_Z.h"
#include "WorldManager_Z.h"
#include <algorithm>

// ---- A step

void LodMove_Z::UpdateCollision(SeadZone_Z& zone, MoveStep_Z& step, f32 dt) {
    // A character that an animation moves, or that snaps to the ground, moves like a plain mover.
    if (IsMovedByAnimation() || HasFlag(MoverFlag::SnapsToGround)) return ObjectMove_Z::UpdateCollision(zone, step, dt);
    if (HasFlag(MoverFlag::Thrown)) return ObjectThrow_Z::UpdateCollision(zone, step, dt);
    if (GetCarrier().IsValid()) {
        step.wanted = step.previous;
        return EndUpdateCollision(zone, step, step.previous);
    }
    if (!HasFlag(MoverFlag::HitsWorld)) {
        step.faced = step.previous + step.facing;
        return EndUpdateCollision(zone, step, step.previous);
    }

    Vec3f motion = step.wanted - step.previous;
    if (Level(motion).GetNorm2() < NoLength) EnableFlag(MoverFlag::OnlyVertical);
    if (UpdateCollisionCling(zone, step, motion, dt)) {
        step.wanted = step.previous + motion;
        return EndUpdateCollision(zone, step, step.previous);
    }

    // Add the movement of the ground to the character's own.
    const ObjectMove_Z* ridden = vehicle.Get();
    Sphere_Z main;
    if (!(ridden ? ridden : this)->GetSphere(main, BodySphere)) return;
    main.Centre -= step.previous;
    const Vec3f shift = GetCollisionNodeDepl(step.previous, step);
    SetNodeDepl(shift, dt);
    motion += shift + pending;
    Walk(zone, step, motion, main);

    // End the link to the old ground. Link the character to what it stands on now, and set what it faces.
    EndCollisionNode(true);
    const ColLineResult_Z& ground = step.ground;
    if (!HasFlag(MoverFlag::NoGroundLink) && ground.Hit && ground.Node && !(ground.Flags & ColKind::LodSpheres))
        InitLinkCollisionNode(ground, step.facing);
    if (!HasFlag(MoverFlag::FacingSet | MoverFlag::Goes))
        step.faced = step.wanted + (Level(motion).GetNorm2() < NoLength ? step.facing : motion);
    EndUpdateCollision(zone, step, step.previous);
}

void LodMove_Z::Walk(SeadZone_Z& zone, MoveStep_Z& step, const Vec3f& motion, const Sphere_Z& main) {
    constexpr s32 MaxPieces = 20;
    // `PieceLength`: how long a piece of a step should be at most, in radii of the body. `RoundUp` is added to the
    // number of pieces before the fraction is cut off.
    constexpr f32 PieceLength = 0.5f, RoundUp = 0.9999999f;
    BodySpheres body;
    f32 radius = main.Radius;
    Sphere_Z sphere;
    if (HasFlag(MoverFlag::SecondSphere) && GetSphere(sphere, SecondBodySphere)) {
        body.Add({sphere.Centre - step.previous, sphere.Radius});
        radius = Max(radius, sphere.Radius);
    }
    const ObjectThrow_Z* load = GetCarried().Get();
    if (load && load->HasFlag(MoverFlag::InHand) && HasFlag(MoverFlag::LoadCollides) &&
        load->GetSphere(sphere, BodySphere))
        body.Add({sphere.Centre - step.previous, sphere.Radius});
    body.Add(main);

    const s32 pieces = std::clamp(TruncToS32(motion.GetNorm() / (PieceLength * radius) + RoundUp), 1, MaxPieces);
    const Vec3f piece = motion / f32(pieces);
    step.wanted = step.previous;
    for (s32 i = 0; i < pieces; ++i) UpdateCollisionMovingSphere(zone, step, piece, body, main);
}

// ---- One piece of a step

/// Turns a level step so that it leads along a slope, without changing its length.
static Vec3f AlongSlope(const Vec3f& step, const Vec3f& normal, const Vec3f& down) {
    const f32 steepness = down * normal;
    Vec3f along = std::abs(steepness) > NoLength ? step - down * (step * normal / steepness) : step;
    const f32 length = along.GetNorm();
    return length < NoLength ? VEC3F_NULL : along * (step.GetNorm() / length);
}

void LodMove_Z::UpdateCollisionMovingSphere(SeadZone_Z& zone, MoveStep_Z& step, const Vec3f& motion,
                                            const BodySpheres& body, const Sphere_Z& main) {
    constexpr f32 LeastPushLimit = 0.1f, BelowFeet = 0.0001f, SnapFrom = 0.001f;
    const Vec3f start = step.wanted;
    Vec3f& end = step.wanted;
    ColLineResult_Z& ground = step.ground;
    end += motion;
    const World_Z* world = GetWorld();
    if (!world) return;
    const Quat tilt(VEC3F_DOWN, down);
    const Vec3f centre = tilt * main.Centre;
    const f32 reach = Max(main.Centre.y, main.Radius) + (HasFlag(MoverFlag::SticksToGround) ? stickDistance : 0);

    // When the character moves down, it goes along the ground, not into it.
    const f32 descent = motion * down;
    if (descent > 0 && (ground.Hit || FindGround(*world, zone, start, centre, reach + descent, ground))) {
        end = Vec3f(ground.Point) + AlongSlope(Level(motion), Vec3f(ground.Normal), down);
        StandOnGround(step);
    }

    const bool touched = PushOut(*world, zone, body, tilt, Max(0.5f * motion.GetNorm(), LeastPushLimit), end);
    pending = VEC3F_NULL;
    if (touched && HasFlag(MoverFlag::HitWall)) NoteRepulse(motion, end - start);

    if (FindGround(*world, zone, end, centre, reach + BelowFeet, ground)) {
        const Vec3f feet(ground.Point);
        if ((feet - end).GetNorm2() > SnapFrom * SnapFrom) end = feet;
        StandOnGround(step);
    }
}

/// Looks for ground from the centre of the body downwards. Changes the point of the hit to where the character's node
/// would stand.
bool LodMove_Z::FindGround(const World_Z& world, SeadZone_Z& zone, const Vec3f& position, const Vec3f& centre,
                           f32 length, ColLineResult_Z& ground) const {
    ColMasks masks = GetBodyMasks().Without(ColKind::Walls);
    masks.Exclude |= extraExclude;
    if (!world.GetCollisionLines(zone, Segment_Z::Along(position + centre, down, length), ground, masks)) return false;
    ground.Point = Vec4f(Vec3f(ground.Point) - Level(centre));
    return true;
}

void LodMove_Z::StandOnGround(const MoveStep_Z& step) {
    if (HasFlag(MoverFlag::SticksToGround)) EnableFlag(MoverFlag::KeptGround);
    if (UpdateCollisionLineFlag(step.ground, step.wanted)) EnableFlag(MoverFlag::HitFloor | MoverFlag::OnGround);
}

/// Ignores the seams of a flat wall. Where two faces meet, the body also touches the edge of the neighbouring face,
/// which would push it along the wall. Such a contact lies in the plane of a deeper one, and gets a depth of 0.
static void DropSeams(ColSphereResults& contacts, f32 radius) {
    constexpr f32 InPlane = 0.0001f;
    for (ColSphereResult_Z& contact : contacts)
        for (const ColSphereResult_Z& deeper : contacts)
            if (deeper.Dist < contact.Dist && std::abs((contact.Point - deeper.Point) * deeper.Normal) < InPlane)
                contact.Dist = radius;
}

/// Pushes the body out of what it touches: by no more than `limit` in one pass, and never downwards. True when anything
/// touched it.
bool LodMove_Z::PushOut(const World_Z& world, SeadZone_Z& zone, const BodySpheres& body, const Quat& tilt, f32 limit,
                        Vec3f& position) {
    constexpr s32 MaxPasses = 21;
    constexpr f32 Settled = 0.002f;
    ColMasks masks = GetBodyMasks();
    masks.Exclude |= extraExclude;
    ColSphereResults found, contacts;
    bool touched = false;
    for (s32 pass = 1;; ++pass) {
        Vec3f push = VEC3F_NULL;
        for (const Sphere_Z& part : body) {
            const Sphere_Z sphere(position + tilt * part.Centre, part.Radius);
            if (!world.GetCollisionSphere(zone, sphere, found, masks)) continue;
            DropSeams(found, sphere.Radius);
            World_Z::FilterSphereResult(sphere, found, contacts);
            touched |= contacts.GetSize() > 0;
            for (const ColSphereResult_Z& contact : contacts) {
                UpdateCollisionSphereFlag(contact, position);
                push += GetPush(contact, sphere);
            }
        }
        if (push * down > 0) push = Level(push);
        const f32 length = push.GetNorm();
        position += length > limit ? push * (limit / length) : push;

        if (pass == MaxPasses) EnableFlag(MoverFlag::Wedged);
        if (pass == MaxPasses || !(length > Settled)) return touched;
    }
}

Vec3f LodMove_Z::GetPush(const ColSphereResult_Z& contact, const Sphere_Z& sphere) {
    // Limits for `rise`, the sine of the angle at which a contact pushes upwards. Between LevelBelow and LevelAbove (20
    // degrees), the contact is beside the character. Below Ceiling (45 degrees downwards), it is a ceiling.
    constexpr f32 LevelBelow = -0.34f, LevelAbove = 0.342f, Ceiling = -0.707f;
    Vec3f away = sphere.Centre - contact.Point, normal = contact.Normal;
    if (away.GetNorm2() > NoLength) away.Normalize();
    if (normal.GetNorm2() > NoLength) normal.Normalize();
    if (normal * away < 0) return VEC3F_NULL;
    f32 depth = (sphere.Radius - contact.Dist) * (normal * away);
    f32 rise = -(down * away);

    // Spheres beside the character push it only sideways. Otherwise it would climb other characters.
    if ((contact.Flags & (ColKind::MeshSpheres | ColKind::LodSpheres)) && rise > LevelBelow && rise < LevelAbove) {
        away = Level(away);
        const f32 length = away.GetNorm();
        if (length < NoLength) return VEC3F_NULL;
        depth /= length;
        away = away / length;
        rise = 0;
    }

    if (rise < Ceiling)
        EnableFlag(MoverFlag::HitCeiling);
    else if (rise < GetHCollMinAngle())
        EnableFlag(MoverFlag::HitWall);
    return away * depth;
}

/// Sets MoverFlag::Repelled when a wall has turned the character's motion too far (see GetReflexLimitAngle).
void LodMove_Z::NoteRepulse(const Vec3f& step, const Vec3f& gone) {
    const f32 length = gone.GetNorm();
    const Vec3f went = Level(length > NoLength ? gone / length : gone), meant = Level(step);
    const f32 wentLength = went.GetNorm(), meantLength = meant.GetNorm();
    if (wentLength > NoLength && meantLength > NoLength &&
        went * meant < -GetReflexLimitAngle() * wentLength * meantLength)
        EnableFlag(MoverFlag::Repelled);
}

bool LodMove_Z::UpdateCollisionLineFlag(const ColLineResult_Z& hit, const Vec3f& position) {
    const bool counts = ObjectThrow_Z::UpdateCollisionLineFlag(hit, position);
    if (hit.Flags & PrimitiveFlag::Liquid) {
        EnableFlag(MoverFlag::InWater);
        groundNormal = VEC3F_UP;
        if (const Agent_Z* water = AgentOf(hit.Node)) water->Send(msg_in_water, GetAgent().Get());
    }
    if (hit.Node && (hit.Flags & PrimitiveFlag::StartsAnimation))
        gData.WorldMgr->StartAnimationOnNode(Node_ZHdl(hit.Node->GetHandle()));
    return counts;
}
