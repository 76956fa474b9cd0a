/*
 * Puts a character on the ground that a line straight down finds, and withdraws the character's
 * own collision during the search.
 */
#include "LodMove_Z.h"
#include "QueryMasks.h"
#include "World_Z.h"

bool LodMove_Z::FindGround(const World_Z& world, const Vec3f& from, f32 depth, ColLineResult_Z& ground) {
    return world.GetCollisionLines(Segment_Z(from, from + VEC3F_DOWN * depth), ground, GroundQuery);
}

u64 LodMove_Z::SetAtGroundAndRot(const World_ZHdl& world, const Vec3f& position, const Quat& rotation, f32 up,
                                 f32 length) {
    const World_Z* level = world.Get();
    Node_Z* moved = GetNode().Get();
    if (!level || !moved) return 0;

    // Its own shape is no ground.
    const u32 collides = moved->GetFlag() & NodeFlag::Collides;
    moved->DisableFlag(NodeFlag::Collides);
    ColLineResult_Z ground;
    // The length counts from the raised start: at height 10, with `up` 1 and `length` 3, the
    // search covers 11 down to 8.
    const bool found = FindGround(*level, position + VEC3F_UP * up, length, ground);
    // Restores only what was set before, so a node that didn't collide still doesn't.
    moved->EnableFlag(collides);

    ResetPosAndRot(found ? Vec3f(ground.Point) : position, rotation);
    return ground.Flags;
}
