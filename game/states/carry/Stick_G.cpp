// The swing of a stick. In every frame it can hit what is in front of the hands that hold it.
#include "BonePlace.h"
#include "Bones_G.h"
#include "CarryRules_G.h"
#include "IT_Break.h"

namespace {

Vec3f HalfWayUp(const Creatures_G& creature) { return VEC3F_UP * (0.5f * creature.GetPersoHeight()); }

/// Hits the creatures near the tip of the stick, except players. Sets `StateFlag` when it hits a mouse trap: the stick
/// is then used up.
void HitCreatures(PlayerMove_G* c, const Vec3f& tip) {
    constexpr f32 Reach = 0.2f;
    for (const Creatures_G* other : Creatures_G::instances) {
        CreaturesMove_G* target = other->IsPlayer() ? nullptr : other->GetMover();
        if (!target || (target->GetPos() + HalfWayUp(*other) - tip).GetNorm() >= Reach) continue;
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

void Strike(PlayerMove_G* c) {
    constexpr f32 Tip = 0.9f; // as a fraction of the load's radius
    const auto grip = GetBonePlace(*c->Node, BoneId::Link), chest = GetBonePlace(*c->Node, Bone::Spine2);
    if (!grip || !chest) return;
    Vec3f along = *grip - *chest;
    along.CHNormalize();

    const f32 length = GetLoadRadius(c);
    HitCreatures(c, c->Position + along * (Tip * length) + HalfWayUp(*c->Agent));
    const Segment_Z stick = Segment_Z::Along({c->Position.x, grip->y, c->Position.z}, along, length);
    for (IT_Break* thing : IT_Break::instances) thing->TestBreak(BreakBy::Stick, stick, c);
}

void UseUpStick(PlayerMove_G* c) {
    IT_Carrying* stick = IT_Carrying::CarriedBy(*c);
    DropLoad(c);
    if (stick) stick->TakeAway();
}

} // namespace

bool PST_Func_CarryUseStick(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    constexpr f32 Standing = 0.001f; // units a second; a slower hero swings the stick on the spot
    if (c->StateLeaving) {
        if (c->StateFlag) UseUpStick(c);
        return false;
    }
    if (c->StateEntered) {
        BeginTimedState(c, c->EffectiveSpeed.HGetNorm() < Standing ? Anim::StickSwing : Anim::StickSwingMoving);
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
