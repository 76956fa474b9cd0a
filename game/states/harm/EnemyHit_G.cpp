// An enemy is hit, thrown back, dazed or beaten. Any other creature that is sent here goes back to WAIT.
#include "Bones_G.h"
#include "EditorText_G.h"
#include "Enemies_G.h"
#include "EnemyDummyGen.h"
#include "GameParticleMgr_G.h"
#include "PlayerMove_G.h"
#include "PlayerQueries_G.h"
#include "Skel_Z.h"
#include "StateTools_G.h"
#include "Trigo_Z.h"

namespace {

// Runs an enemy's states from the moment of a hit until it recovers or is removed.
// PST_Func_ImpactEnemies picks the way on entry: a punch or stick hit whose eject setting is on
// leads to the throw, which takes its damage only at landing, while other hits cost life at once.
// An enemy with life left goes on to DAZED or WAIT, and one with none to the death state. Each
// state function handles leaving and entry before its per-frame work, and `StateFlag` and
// `StateTimer` carry data from one call to the next.
bool IsThrownBack(const CreaturesMove_G* c, const Enemies_G& enemy) {
    if (c->HasEvent(CreatureEvent::Ejected)) return false;
    if (c->HasEvent(CreatureEvent::StickHit)) return enemy.StickEject;
    return c->HasEvent(CreatureEvent::Punched) && enemy.PunchEject;
}

/// The damage, as a fraction of the enemy's full life.
f32 DamageOfHit(const CreaturesMove_G* c, const Enemies_G& enemy) {
    using namespace CreatureEvent;
    // The order matters when several events are set together: the first match alone decides.
    // Ejected costs the full life, whatever the enemy's own settings are.
    if (c->HasEvent(Ejected)) return 1;
    if (c->HasEvent(StickHit)) return enemy.StickImpact;
    if (c->HasEvent(Punched)) return enemy.PunchImpact;
    if (c->HasEvent(BallHit)) return enemy.HasBallImpactable() ? 1 : 0;
    return c->HasEvent(Explosion | Blast) ? enemy.BombImpact : 0;
}

// Takes the damage off and asks for the death state when nothing is left. True only if that
// request succeeds, so callers can return at once. With a life of 0.3 and a damage of 0.5, the
// result of -0.2 is clamped to 0 and the enemy is beaten.
bool CheckBeaten(CreaturesMove_G* c, Enemies_G& enemy, f32 damage) {
    enemy.Life = Clamp(enemy.Life - damage, 0.0f, 1.0f);
    return enemy.Life <= 0 && c->Request(State::DEATHENEMIES);
}

// Without a dazed time the DAZED state is skipped altogether.
State AfterHit(const Enemies_G& enemy) { return enemy.DazedTime > 0 ? State::DAZED : State::WAIT; }

void ShowHit(CreaturesMove_G* c) {
    const auto effect = EXT_Getparameter(c->Node, Enemies_G::EffectWords["IMPACT_FX"]);
    if (GameParticleMgr_G* particles = effect ? ParticleMgr() : nullptr)
        particles->PlayParticle(effect->Name(1), c->Node, true, nullptr, Bone::Head, Skel_Z::Of(c->Node));
}

/// Makes a beaten enemy spin, shrink and fade. `StateTimer` runs from 0 to 1 meanwhile.
void SpinAway(CreaturesMove_G* c, f32 dt) {
    constexpr f32 Spin = 4 * Pi, Sink = 0.1f; // radians a second, reached at the end; units a second
    // These make the enemy grow a little before it shrinks. Its size is multiplied by 1 + `Swell` * sin(a), where the
    // angle a goes from 0 to `SwellAngle`.
    constexpr f32 Swell = 0.5f, SwellAngle = 1.5f * Pi;
    constexpr f32 SolidUntil = 0.5f;
    // `left` falls from 1 to 0, fast at first. At a `StateTimer` of 0.1 it is 0.81 and the size
    // about 1.13; at 0.5 it is 0.25 and the size about 0.2. The lower limit of 0 matters in the
    // last step, when the timer has passed 1.
    const f32 time = Max(1 - c->StateTimer, 0.0f), left = time * time;
    Quat rotation = c->Node->GetRotation() * Quat(Spin * (1 - left) * dt, VEC3F_UP);
    rotation.Normalize();
    c->Node->SetRotation(rotation);
    c->Node->SetScale(Max(left + left * Swell * O_Sin(SwellAngle * (1 - left)), 1e-6f));
    c->Node->Changed();
    c->Node->Update();
    if (ObjectDatas_Z* data = c->Node->GetObjectDatas()) data->SetDfltColorAlpha(left);
    c->SetTotalSpeed(VEC3F_DOWN * Sink);
    // From the halfway point on, the shrinking enemy no longer blocks anything.
    if (c->StateTimer > SolidUntil) c->DisableNodeFlag(NodeFlag::Collides);
}

/// Whether the enemy disappears at once. Traps and hiders do; all others spin away first.
bool GoesAtOnce(const CreaturesMove_G* c) {
    return c->GetCommandType() == CommandType::Tapette || c->GetCommandType() == CommandType::Hide;
}

} // namespace

bool PST_Func_ImpactEnemies(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    Enemies_G* enemy = AsEnemy(c);
    if (!enemy || c->StateLeaving) return BackToWait(c);
    if (c->StateEntered) {
        PlayerMove_G* hero = GetHeroMover();
        PST_TOOLS_InitNormalState(c);
        // Kept for PST_Func_DeathEnemies, which passes it to DropCollect. If it was never set, the
        // enemy's position at that time is used.
        if (hero) enemy->LastHitPos = c->Position;
        ShowHit(c);
        PlaySound(c, Sound::Hit);
        // Must come before CheckBeaten: the throw takes the damage itself at landing, so taking it
        // here too would count the blow twice.
        if (IsThrownBack(c, *enemy)) return c->Request(State::IMPACTEJECTENEMIES);
        if (CheckBeaten(c, *enemy, DamageOfHit(c, *enemy))) return true;
        StartTimedAnim(c, Anim::EnemyHit);
        if (hero) hero->WantGroupDialog(Name_Z("HIT_NMY"));
    }
    ThrowLoad(c);
    if (CheckTimeUp(c, AfterHit(*enemy))) return true;
    StandStill(c, dt);
    return false;
}

bool PST_Func_ImpactEjectEnemies(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    constexpr f32 Stopped = 0.01f; // units a second; a slower enemy has landed even without touching the ground
    Enemies_G* enemy = AsEnemy(c);
    if (!enemy) return BackToWait(c);
    const bool hasTrail = enemy->EjectFx != Name_Z();
    // Remembers the kind of blow from entry to landing, so that the flight and the damage use the
    // settings of the same blow.
    bool& byStick = c->StateFlag;
    if (c->StateLeaving) {
        if (hasTrail) StopEffect(c, enemy->EjectFx);
        return false;
    }
    if (c->StateEntered) {
        InitAirborneState(c);
        c->SetRunForce(VEC3F_NULL);
        PST_TOOLS_SetAnim(c, Anim::Ejected);
        c->JumpDir = c->ImpactVector;
        byStick = c->HasEvent(CreatureEvent::StickHit);
        const Enemies_G::Flight& flight = byStick ? enemy->StickEjectParams : enemy->PunchEjectParams;
        PST_TOOLS_DynamicJump(c, flight.height, flight.length, flight.speed);
    }
    // Read before the animation is switched below, so the landing itself is handled as part of the
    // flight and `landed` becomes true from the next call on.
    const bool landed = c->CurrentAnim == Anim::EjectedLand;
    c->DisableFlag(MoverFlag::SticksToGround);
    c->SetWatchTotalSpeed(-c->ImpactVector);
    if (landed)
        PressOntoGround(c);
    else
        PST_TOOLS_UpdateDynamicConstraintJumpSpeed(c, dt, false, true);
    if (hasTrail) KeepEffect(c, enemy->EjectFx);
    PST_TOOLS_ManageEffects(c, dt);

    // Returning here also keeps the damage below from being taken again on each frame of the
    // landing animation.
    if (landed) return HasAnimEnded(c, Anim::EjectedLand) && c->Request(AfterHit(*enemy));
    // The enemy starts on the ground, so without HasTakenOff the throw would count as landed in
    // its first frame.
    if (!HasTakenOff(c) || (!c->IsOnGround() && c->EffectiveSpeed.HGetNorm() >= Stopped)) return false;
    PST_TOOLS_SwitchAnim(c, Anim::EjectedLand);
    return CheckBeaten(c, *enemy, byStick ? enemy->StickImpact : enemy->PunchImpact);
}

bool PST_Func_Dazed(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    constexpr f32 SameBlow = 0.1f; // seconds in which a hit still belongs to the blow that dazed the enemy
    const Enemies_G* enemy = AsEnemy(c);
    if (!enemy || c->StateLeaving) return BackToWait(c);
    if (c->StateEntered) {
        PST_TOOLS_InitNormalState(c);
        PST_TOOLS_SetAnim(c, Anim::Dazed);
        c->StateDuration = enemy->DazedTime;
    }
    // Unless `DazedImpact` is set, further hits are ignored until the time is up.
    if (CheckTimeUp(c) || (enemy->DazedImpact && c->TimeInState > SameBlow && CheckEnemyHit(c))) return true;
    StandStill(c, dt);
    return false;
}

// Works in two phases: the enemy stands still until the death animation's time is over, then
// `StateTimer` counts up while it spins away. Traps and hiders skip the second phase.
bool PST_Func_DeathEnemies(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    Enemies_G* enemy = AsEnemy(c);
    if (!enemy) return BackToWait(c);
    if (c->StateLeaving) {
        c->DisableNodeFlag(NodeFlag::Collides);
        return false;
    }
    if (c->StateEntered) {
        InitAirborneState(c);
        StartTimedAnim(c, Anim::EnemyDeath);
        PlaySound(c, Sound::EnemyDeath);
        c->SetDead(true);
        c->StateTimer = 0;
    }
    if (c->TimeInState <= c->StateDuration) {
        c->SetTotalSpeed(VEC3F_NULL);
    } else {
        // An exact comparison works here, because the timer is set to 0 on entry and then only
        // grows by `dt`. It picks out the first frame after the animation, so that DropCollect
        // isn't called again while the enemy spins away.
        const bool begins = c->StateTimer == 0;
        if (EnemyDummyGen* dummy = begins ? enemy->GetDummy() : nullptr)
            dummy->DropCollect(enemy->LastHitPos.value_or(c->Position), c->Position);
        if (begins && GoesAtOnce(c)) {
            enemy->KillEnemy();
            return false;
        }
        c->StateTimer += dt;
        SpinAway(c, dt);
        if (c->StateTimer > 1) enemy->KillEnemy();
    }
    PST_TOOLS_ManageEffects(c, dt);
    c->SetWatchTotalSpeed(VEC3F_NULL);
    c->SetRunForce(VEC3F_NULL);
    return false;
}
