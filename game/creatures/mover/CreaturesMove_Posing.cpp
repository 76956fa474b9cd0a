// What is added to the pose of the animation: the lean, the tilt on slopes, and where the head looks.
#include "Bones_G.h"
#include "CreaturesBoneManip.h"
#include "CreaturesMove_G.h"
#include "GuardAgent_G.h"
#include "PlayAnim_Z.h"
#include "Player_G.h"
#include "Skel_Z.h"
#include "Smooth_Z.h"
#include "States_G.h"
#include "Steering.h"

// ---- The skeleton at rest

const BoneNode_Z* CreaturesMove_G::GetRestBone(s32 bone) const {
    const Skel_Z* skel = Skel_Z::Of(GetNode().Get());
    return skel ? skel->GetOrgBoneNode(bone) : nullptr;
}

Vec3f CreaturesMove_G::GetBoneOrgPosInWorld(s32 bone) const {
    const BoneNode_Z* rest = GetRestBone(bone);
    return rest ? GetNode().Get()->GetWorldMatrix() * rest->GetWorldTranslation() : VEC3F_NULL;
}

Vec3f CreaturesMove_G::GetBoneOrgPosInWorldRot(s32 bone) const {
    const BoneNode_Z* rest = GetRestBone(bone);
    return rest ? GetRot() * rest->GetWorldTranslation() : VEC3F_NULL;
}

Quat CreaturesMove_G::GetBoneOrgRotLocal(s32 bone) const {
    const BoneNode_Z* rest = GetRestBone(bone);
    return rest ? rest->GetRotation() : QUAT_NULL;
}

// ---- The body

void CreaturesMove_G::Lean(f32 turned, f32 dt) {
    constexpr f32 PerTurnRate = 0.2f, MaxLean = 0.2f, Rate = 1.25f;
    static constexpr Name_Z WholeBody(Creatures_G::LeanBone);
    const bool leans = (CurrentState == State::WALK || CurrentState == State::RUN) && dt > 0;
    RunLean = Smooth(RunLean, leans ? Clamp(-PerTurnRate * turned / dt, -MaxLean, MaxLean) : 0, Rate, dt);

    const Skel_Z* skel = Skel_Z::Of(Node);
    const BoneNode_Z* body = skel ? skel->FindNodeByName(WholeBody) : nullptr;
    if (CreaturesBoneManip* bones = Agent->GetBoneManip(); bones && body)
        bones->ChangeBoneRotation(skel->GetNodeIndex(body), Quat(RunLean, VEC3F_FRONT), 1);
}

void CreaturesMove_G::OrientPelvisFromGround(f32 dt) {
    constexpr f32 Steepest = 0.82f, Level = 0.99f; // the upward part of the normal
    constexpr f32 FadeIn = 4, FadeOut = 2;         // per second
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

    // The hips rise until no sole is in the slope.
    const Skel_Z* skel = Skel_Z::Of(Node);
    for (s32 id : {Bone::LeftFoot, Bone::RightFoot}) {
        const BoneNode_Z *foot = skel ? skel->GetBoneNode(id) : nullptr, *rest = GetRestBone(id);
        if (!foot || !rest) continue;
        const f32 above = (foot->GetWorldTranslation() - VEC3F_UP * rest->GetWorldTranslation().y) * slope;
        if (above < 0) bones->ShiftBone(BoneId::Hips, slope * (-above * PelvisWeight));
    }
}

// ---- The head

void CreaturesMove_G::OrientHead(f32 dt) {
    constexpr f32 FadeOut = 5; // per second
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

/// Somebody tall, close ahead. `direction` stays as it is when there is nobody.
bool CreaturesMove_G::FindLookTarget(Vec3f& direction) const {
    constexpr f32 Within = 3, Taller = 0.2f;
    if (IsInState(SP_NOHEADLOOK)) return false;
    const Vec3f front = GetFront();
    bool found = false;
    const auto consider = [&](const Agent_Z& other) {
        const Node_Z* theirs = other.GetNode().Get();
        if (!theirs) return;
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

/// It goes ahead where the stick points, before the body has turned.
void CreaturesMove_G::BendHead(f32 dt) {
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

constexpr f32 MaxHeadTurn = 0.75f;

/// The rotations in the world of a head and of the bone that carries it.
struct HeadFrame {
    HeadFrame(const Node_Z& node, const BoneNode_Z& head)
        : parent(node.GetWorldRotation() * (head.GetParent() ? head.GetParent()->GetWorldRotation() : QUAT_NULL)),
          ahead(node.GetWorldRotation() * head.GetWorldRotation() * VEC3F_FRONT) {}

    /// Moves `lookDir` on towards a direction, as far and as fast as a neck turns.
    void Follow(Vec3f& lookDir, Vec3f direction, bool reset, f32 dt) const {
        constexpr f32 TurnRate = 15, Smoothing = 1.5f;
        if (!direction.CNormalize()) direction = ahead;
        if (reset) {
            lookDir = ahead;
            return;
        }
        const Vec3f turned = TurnTowards(lookDir, WithinReach(direction), TurnRate * dt);
        lookDir = FastSmooth(lookDir, turned, Smoothing, dt);
        lookDir = lookDir.CNormalize() ? TurnTowards(ahead, lookDir, MaxHeadTurn) : ahead;
    }
    Vec3f WithinReach(const Vec3f& direction) const {
        return TurnTowards(parent * VEC3F_FRONT, direction, MaxHeadTurn);
    }
    Vec3f InParent(const Vec3f& direction) const { return parent.Conjugate() * direction; }

    Quat parent;
    Vec3f ahead; ///< where the head looks by itself
};

void CreaturesMove_G::TurnHeadTowards(f32 dt, bool fading, f32 weight) {
    const BoneNode_Z* neck = GetRestBone(Bone::Neck);
    CreaturesBoneManip* bones = Agent->GetBoneManip();
    if (!neck || !bones) return;
    const HeadFrame head(*Node, *neck);
    head.Follow(HeadLookDir, fading ? head.ahead : HeadLookTarget, std::exchange(HeadLookReset, false), dt);
    const Quat look(head.InParent(head.ahead), head.InParent(HeadLookDir));
    bones->ChangeBoneRotation(Bone::Neck, look * GetBoneOrgRotLocal(Bone::Neck), weight);
}

void CreaturesMove_G::TurnHeadTowardsPlayer(f32 dt, bool& reset, Vec3f& lookDir, Node_Z* node, bool fading) {
    constexpr f32 MaxRelax = 0.2f; // per second, towards no rotation at all
    Skel_Z* skel = Skel_Z::Of(node);
    BoneNode_Z* bone = skel ? skel->GetBoneNode(Bone::Head) : nullptr;
    const Player_G* player = Player_G::GetIndAgent(0);
    const Node_Z* looked = player ? player->GetNode().Get() : nullptr;
    if (!bone || !looked) return;

    const HeadFrame head(*node, *bone);
    const Vec3f toPlayer = looked->GetWorldTranslation() - node->GetWorldMatrix() * bone->GetWorldTranslation();
    head.Follow(lookDir, fading ? head.ahead : toPlayer, std::exchange(reset, false), dt);
    lookDir = head.WithinReach(lookDir);

    const Quat own = bone->GetRotation();
    Quat relax = own.Conjugate();
    relax.Maximize(MaxRelax);
    Quat turned = Quat(own * VEC3F_FRONT, head.InParent(lookDir)) * (relax * dt) * own;
    turned.Normalize();
    bone->SetRotation(turned);
    skel->Update(bone, false);
}
