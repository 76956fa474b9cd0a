// The swing of a stick. It strikes in every frame, wherever the hands hold it.
#include "Bones_G.h"
#include "CarryRules_G.h"
#include "IT_Break.h"
#include "Skel_Z.h"

namespace {

/// `StateFlag`: it has met a mouse trap, which keeps it.
void HitCreatures(CreaturesMove_G* c, const Vec3f& tip) {
    constexpr f32 Reach = 0.2f;
    for (const Creatures_G* other : Creatures_G::instances) {
        CreaturesMove_G* target = other->IsPlayer() ? nullptr : other->GetMover();
        if (!target || (target->GetPos() + VEC3F_UP * (0.5f * other->GetPersoHeight()) - tip).GetNorm() >= Reach)
            continue;
        if (!c->Agent->GetSoundIsPlaying(Sound::Strike)) PlaySound(c, Sound::Strike);
        target->EventFlags |= CreatureEvent::StickHit;
        target->ImpactVector = target->GetPos() - c->Position;
        target->ImpactVector.CHNormalize();
        target->ImpactDamage = 1;
        if (target->GetCommandType() != CommandType::Tapette) continue;
        c->StateFlag = true;
        target->ForceCurrentState(State::IMPACTENEMIES);
    }
}

void Strike(CreaturesMove_G* c) {
    const Skel_Z* bones = c->GetSkel().Get();
    const BoneNode_Z* hands = bones ? bones->GetBoneNode(BoneId::Link) : nullptr;
    const BoneNode_Z* chest = bones ? bones->GetBoneNode(Bone::Spine2) : nullptr;
    if (!hands || !chest) return;
    const Mat4x4& placed = c->Node->GetWorldMatrix();
    const Vec3f grip = placed * hands->GetWorldTranslation();
    Vec3f along = grip - placed * chest->GetWorldTranslation();
    along.CHNormalize();

    const f32 length = GetLoadRadius(c);
    HitCreatures(c, c->Position + along * (0.9f * length) + VEC3F_UP * (0.5f * c->Agent->GetPersoHeight()));
    const Segment_Z stick = Segment_Z::Along({c->Position.x, grip.y, c->Position.z}, along, length);
    for (IT_Break* thing : IT_Break::instances) thing->TestBreak(BreakBy::Stick, stick, c);
}

void UseUpStick(CreaturesMove_G* c) {
    Node_Z* stick = ObjectMove_Z::NodeOf(c->GetCarried());
    DropLoad(c);
    if (stick) stick->Hide(false);
}

} // namespace

bool PST_Func_CarryUseStick(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) {
        if (c->StateFlag) UseUpStick(c);
        return false;
    }
    if (c->StateEntered) {
        PST_TOOLS_InitNormalState(c);
        StartTimedAnim(c, c->EffectiveSpeed.HGetNorm() < 0.001f ? Anim::StickSwing : Anim::StickSwingMoving);
        c->StateFlag = false;
        PlaySound(c, Sound::StickSwing);
    }
    if (!IT_Carrying::CarriedBy(*c)) return c->Request(State::CARRYWAIT);
    if (CheckTimeUp(c, State::CARRYWAIT)) return true;
    if (PST_TOOLS_IsFalling(c, true)) return DropFor(c, State::FALL);
    if (!c->HasEvent(CreatureEvent::Blow | CreatureEvent::BounceHit) && PST_DoesImpactPlayer(c))
        return DropFor(c, State::IMPACT);

    Strike(c);
    if (c->CurrentAnim == Anim::StickSwing)
        PST_TOOLS_ResetHSpeed(c, dt);
    else if (PST_Tools_IsSkidUnder(c) || PST_Tools_IsSkickyUnder(c))
        PST_TOOLS_ForceHSpeed(c, dt, Facing(c) * c->VerySmoothEffectiveSpeed.HGetNorm());
    else
        PST_TOOLS_UpdateWalkSpeed(c, dt);
    PST_TOOLS_ManageEffects(c, dt, Gait::Walking);
    return false;
}
