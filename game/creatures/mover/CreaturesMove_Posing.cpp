// The skeleton at rest, and a head that follows the player.
#include "Bones_G.h"
#include "CreaturesMove_G.h"
#include "HeadFrame.h"
#include "Player_G.h"
#include "Skel_Z.h"

// ---- The skeleton at rest

const BoneNode_Z* CreaturesMove_G::GetRestBone(s32 bone) const {
    const Skel_Z* skel = Skel_Z::Of(GetNode().Get());
    return skel ? skel->GetOrgBoneNode(bone) : nullptr;
}

Vec3f CreaturesMove_G::GetBoneOrgPosInWorld(s32 bone) const {
    const BoneNode_Z* rest = GetRestBone(bone);
    return rest ? GetNode().Get()->GetWorldMatrix() * rest->GetWorldTranslation() : VEC3F_NULL;
}

// Leaves out the creature's position, so the result is an offset from its origin, and the
// difference between two frames shows only how far turning has moved the bone.
Vec3f CreaturesMove_G::GetBoneOrgPosInWorldRot(s32 bone) const {
    const BoneNode_Z* rest = GetRestBone(bone);
    return rest ? GetRot() * rest->GetWorldTranslation() : VEC3F_NULL;
}

void CreaturesMove_G::TurnHeadTowardsPlayer(f32 dt, bool& reset, Vec3f& lookDir, Node_Z* node, bool fading) {
    constexpr f32 MaxRelax = 0.2f; // how fast, at most, a tilted head straightens up, in radians per second
    Skel_Z* skel = Skel_Z::Of(node);
    BoneNode_Z* bone = skel ? skel->GetBoneNode(Bone::Head) : nullptr;
    const Player_G* player = Player_G::GetIndAgent(0);
    const Node_Z* looked = player ? player->GetNode().Get() : nullptr;
    if (!bone || !looked) return;

    const HeadFrame head(*node, *bone);
    const Vec3f toPlayer = looked->GetWorldTranslation() - node->GetWorldMatrix() * bone->GetWorldTranslation();
    // `reset` works once, and the early return above leaves it set until there is a head and a
    // player. When fading, the head's own direction is the goal, which leads the look back to the
    // animation.
    head.Follow(lookDir, fading ? head.ahead : toPlayer, std::exchange(reset, false), dt);
    lookDir = head.WithinReach(lookDir);

    const Quat own = bone->GetRotation();
    Quat relax = own.Conjugate();
    relax.Maximize(MaxRelax);
    // Read from right to left: the animated rotation, a small step back towards no rotation, then
    // the arc to `lookDir`. That arc is in the parent's space because the bone's rotation is too.
    Quat turned = Quat(own * VEC3F_FRONT, head.InParent(lookDir)) * (relax * dt) * own;
    turned.Normalize();
    bone->SetRotation(turned);
    skel->Update(bone, false);
}
