// The hero's punch. Messages in its animation say when it can hit creatures. The player can steer him throughout.
#include "DVXGameMgr_G.h"
#include "IT_Break.h"
#include "StateTools_G.h"

namespace {

/// Hits all creatures in reach, except players. Called in every frame in which the punch can hit. `StateFlag`: the
/// sound of the hit has been played.
void HitCreatures(PlayerMove_G* c, const Vec3f& front) {
    constexpr f32 Ahead = 0.15f, Reach = 0.22f, Nearest = 0.001f;
    const Vec3f fist = c->Position + front * Ahead;
    for (const Creatures_G* other : Creatures_G::instances) {
        CreaturesMove_G* target = other->IsPlayer() ? nullptr : other->GetMover();
        if (!target) continue;
        const f32 distance = (target->GetPos() - fist).GetNorm();
        if (distance >= Reach) continue;
        if (!std::exchange(c->StateFlag, true)) PlaySound(c, Sound::Strike);
        target->EventFlags |= CreatureEvent::Punched;
        target->ImpactDamage = 1;
        target->ImpactVector = front / Max(distance, Nearest);
    }
}

void HitBreakables(PlayerMove_G* c) {
    constexpr f32 ShoulderHeight = 0.66f, Reach = 0.2f; // `ShoulderHeight` is a fraction of the hero's height
    const Vec3f shoulder = c->Position + VEC3F_UP * (ShoulderHeight * c->Agent->GetPersoHeight());
    for (IT_Break* thing : IT_Break::instances)
        for (const Vec3f& side : {VEC3F_FRONT, VEC3F_LEFT, VEC3F_RIGHT})
            if (thing->TestBreak(BreakBy::Fist, Segment_Z::Along(shoulder, c->GetRot() * side, Reach), c)) break;
}

} // namespace

bool PST_Func_Punch(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return false;
    const Vec3f front = c->GetFront();
    if (c->StateEntered) {
        const bool mighty = Profile().IsCheatActive(Cheat::Torvek);
        BeginTimedState(c, mighty ? Anim::TorvekPunch : Anim::Punch);
        c->StateFlag = false;
        PlaySound(c, Sound::Punch);
        IT_Break::CollisionWithPlayer(BreakBy::Swing, front * c->Agent->GetPersoHeight());
    }
    if (CheckTimeUp(c) || CheckPlayerHit(c) || CheckFall(c)) return true;

    if (PST_TOOLS_CanHitFromAnim(c)) {
        HitCreatures(c, front);
        HitBreakables(c);
    } else {
        c->StateFlag = false;
    }
    PST_TOOLS_ManageEffects(c, dt);
    PST_TOOLS_UpdateWalkSpeed(c, dt);
    return false;
}
