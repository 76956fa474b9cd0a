// What is added to the pose of a player's animation: the lean, the tilt on slopes, and where he looks.
#include "Bones_G.h"
#include "CreaturesBoneManip.h"
#include "Creatures_G.h"
#include "GuardAgent_G.h"
#include "HeadFrame.h"
#include "PlayAnim_Z.h"
#include "PlayerMove_G.h"
#include "Skel_Z.h"
#include "States_G.h"

// ---- The body

void PlayerMove_G::Lean(f32 turned, f32 dt) {
    constexpr f32 PerTurnRate = 0.2f, MaxLean = 0.2f, Rate = 1.25f;
    static constexpr Name_Z WholeBody(Creatures_G::LeanBone);
    const bool leans = (CurrentState == State::WALK || CurrentState == State::RUN) && dt > 0;
    RunLean = Smooth(RunLean, leans ? Clamp(-PerTurnRate * turned / dt, -MaxLean, MaxLean) : 0, Rate, dt);

    const Skel_Z* skel = Skel_Z::Of(Node);
    const BoneNode_Z* body = skel ? skel->FindNodeByName(WholeBody) : nullptr;
    if (CreaturesBoneManip* bones = Agent->GetBoneManip(); bones && body)
        bones->ChangeBoneRotation(skel->GetNodeIndex(body), Quat(RunLean, VEC3F_FRONT), 1);
}

void PlayerMove_G::OrientPelvisFromGround(f32 dt) {
    // The vertical part of the ground's normal: on the steepest slope to which he adapts, and on ground that counts as
    // level.
    constexpr f32 Steepest = 0.82f, Level = 0.99f;
    constexpr f32 FadeIn = 4, FadeOut = 2; // how fast PelvisWeight rises and falls, per second
    Vec3f normal = groundNormal;
    if (normal.y < Steepest)
        normal = normal.CHNormalize() ? normal * std::sqrt(1 - Steepest * Steepest) + VEC3F_UP * Steepest : VEC3F_UP;
    if (PlayAnim_Z* player = Agent->GetPlayer().Get()) player->SetVColGroundNormal(normal);

    if (normal.y < Level && IsInState(SP_GROUNDMOVE))
        PelvisWeight = Min(PelvisWeight + FadeIn * dt, 1.0f);
    else
        PelvisWeight = IsInState(SP_JUMP) ? 0 : Max(PelvisWeight - FadeOut * dt, 0.0f);
    CreaturesBoneManip* bones = Agent->GetBoneManip();
    if (PelvisWeight == 0 || !bones || !bones->GetBoneInfo(Bone::Pelvis)) return;
    const Vec3f slope = GetRot().Conjugate() * normal;
    bones->ChangeBoneRotation(Bone::Pelvis, Quat(VEC3F_UP, slope), PelvisWeight);

    // Raise the hips until no foot is inside the slope.
    const Skel_Z* skel = Skel_Z::Of(Node);
    for (s32 id : {Bone::LeftFoot, Bone::RightFoot}) {
        const BoneNode_Z *foot = skel ? skel->GetBoneNode(id) : nullptr, *rest = GetRestBone(id);
        if (!foot || !rest) continue;
        const f32 above = (foot->GetWorldTranslation() - VEC3F_UP * rest->GetWorldTranslation().y) * slope;
        if (above < 0) bones->ShiftBone(BoneId::Hips, slope * (-above * PelvisWeight));
    }
}

// ---- The head

void PlayerMove_G::OrientHead(f32 dt) {
    constexpr f32 FadeOut = 5; // how fast HeadLookWeight falls, per second: the fade takes 0.2 seconds
    if (FindLookTarget(HeadLookTarget)) {
        HeadLookWeight = 1;
        TurnHeadTowards(dt, false, HeadLookReset ? 0 : 1);
    } else if (HeadLookWeight > 0) {
        HeadLookWeight -= FadeOut * dt;
        TurnHeadTowards(dt, true, Max(HeadLookWeight, 0.0f));
    } else {
        HeadLookReset = true;
        BendHead(dt);
    }
}

/// Finds a guard or a tall creature, close and in front of him. Without one, `direction` stays as it is.
bool PlayerMove_G::FindLookTarget(Vec3f& direction) const {
    constexpr f32 Within = 3, Taller = 0.2f;
    if (IsInState(SP_NOHEADLOOK)) return false;
    const Vec3f front = GetFront();
    bool found = false;
    const auto consider = [&](const Agent_Z& other) {
        const Node_Z* theirs = other.GetNode().Get();
        if (!theirs || theirs->HasFlag(NodeFlag::Hidden)) return;
        Vec3f offset = theirs->GetWorldTranslation() - Position;
        offset.y = 0;
        if (offset.GetNorm2() >= Within * Within || offset * front <= 0) return;
        offset.CNormalize();
        direction = offset;
        found = true;
    };
    for (const Creatures_G* other : Creatures_G::instances)
        if (other != Agent && other->GetPersoHeight() > Agent->GetPersoHeight() + Taller) consider(*other);
    for (const GuardAgent_G* guard : GuardAgent_G::instances) consider(*guard);
    return found;
}

/// Turns his head to where the stick points, before his body gets there.
void PlayerMove_G::BendHead(f32 dt) {
    constexpr f32 LeastPush = 0.5f, AheadCosine = 0.99f, Lead = 1.5f, MaxBend = 0.7853982f, Rate = 1.7f;
    f32 bend = 0;
    Vec3f front, pushed = CommandMove;
    if (pushed.HGetNorm() > LeastPush && !IsInState(SP_NOHEADLOOK) && GetPersoHDir(front) && pushed.CHNormalize() &&
        front * pushed < AheadCosine)
        bend = Clamp(-Lead * YawBetween(front, pushed), -MaxBend, MaxBend);
    HeadBend = Smooth(HeadBend, bend, Rate, dt);
    if (CreaturesBoneManip* bones = Agent->GetBoneManip())
        bones->ChangeBoneRotation(Bone::Neck, YawRotation(-HeadBend), 1);
}

void PlayerMove_G::TurnHeadTowards(f32 dt, bool fading, f32 weight) {
    const BoneNode_Z* neck = GetRestBone(Bone::Neck);
    CreaturesBoneManip* bones = Agent->GetBoneManip();
    if (!neck || !bones) return;
    const HeadFrame head(*Node, *neck);
    head.Follow(HeadLookDir, fading ? head.ahead : HeadLookTarget, std::exchange(HeadLookReset, false), dt);
    const Quat toSkeleton = Node->GetWorldRotation().Conjugate();
    bones->ChangeBoneRotation(Bone::Neck, Quat(toSkeleton * head.ahead, toSkeleton * HeadLookDir), weight);
}
