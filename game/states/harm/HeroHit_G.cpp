// The hero is hit, lands hard, burns or falls into water. He loses health at once. When none is left, he usually
// dies once he is back on the ground; in water he drowns at once.
#include "AirSteps_G.h"
#include "IT_Carrying.h"
#include "LevelManipulator_G.h"
#include "PlayerMove_G.h"
#include "ScriptManager_G.h"
#include "StateTools_G.h"

namespace {

constexpr Name_Z Stars("FX_Impact");
/// Points of health that a hit costs in addition to its own damage: on normal difficulty or easier, on hard, and on
/// nightmare.
constexpr DamageScale ExtraDamage = {0, 1, 4};

/// Sets `DeathCause`, in case the hero dies of the hit. Also counts most kinds of hits among the player's recent
/// failures (NoteSetback). True when he was only caught in a chase.
bool NoteCause(PlayerMove_G* c) {
    using namespace CreatureEvent;
    const bool attacked = c->HasEvent(HarmfulContact | Attacks), byLevel = c->HasEvent(FireHit | VolumeHit);
    if (attacked || byLevel) NoteSetback(attacked ? Setback::Fight : Setback::Skill);
    const bool damaged = attacked || byLevel || c->HasEvent(EjectedToPoint | Explosion);
    if (!damaged && c->HasEvent(CaughtInChase)) {
        NoteSetback(Setback::Skill);
        c->DeathCause = DeathCause::CaughtByHuman;
        return true;
    }
    if (damaged || c->HasEvent(Ejected)) c->DeathCause = DeathCause::Damage;
    return false;
}

void KnockBack(PlayerMove_G* c) {
    if (!c->HasEvent(CreatureEvent::EjectedToPoint)) {
        c->JumpDir = -c->ImpactVector;
        return StartTunedJump(c, Slot::KnockBackHeight);
    }
    // The hero is thrown to the point `ImpactVector`, so this jump needs no length. The tuning value KnockBackLength
    // serves as its height instead.
    PST_TOOLS_DynamicJumpGoto(c, c->ImpactVector, c->GetPlayerPP(Slot::KnockBackLength),
                              c->GetPlayerPP(Slot::KnockBackSpeed) * c->GetRunSpeed());
    c->ImpactVector -= c->Position;
    if (!c->ImpactVector.CHNormalize()) c->ImpactVector = VEC3F_NULL;
}

/// Starts the hero's reaction to a hit. `StateFlag`: he was hit by fire.
bool BeginImpact(PlayerMove_G* c) {
    DropLoad(c); // in case the state before hasn't done so
    c->Agent->SetImpactSound();
    c->SetFireRunTime(0);
    c->StateFlag = c->HasEvent(CreatureEvent::FireHit);
    RumblePad(c, Rumble::Pulses);

    InitAirborneState(c);
    c->SetRunForce(VEC3F_NULL);
    c->DisableFlag(MoverFlag::Clinging);
    c->JumpTopHeight = c->Position.y;
    PlayEffect(c, Stars);
    if (NoteCause(c)) {
        Hurt(c, c->ImpactDamage);
        return c->Request(State::TELEPORTFALL);
    }
    KnockBack(c);
    PST_TOOLS_SetAnim(c, c->StateFlag ? Anim::KnockedBackByFire : Anim::KnockedBack);
    if (!c->IsSpared() && !IsShielded()) Hurt(c, c->ImpactDamage + DamageByDifficulty(ExtraDamage));
    return false;
}

bool LandFromImpact(PlayerMove_G* c) {
    if (CheckHardLanding(c)) return true;
    const bool burns = c->StateFlag;
    if (burns && !IsHeroDead()) {
        c->FireRunTime = c->GetPlayerPP(Slot::FireTime);
        return c->Request(State::FIRERUN);
    }
    PST_TOOLS_SetAnim(c, Anim::KnockedBackLand);
    return burns && c->Request(State::DEATHBLUR);
}

bool GetUp(PlayerMove_G* c) {
    c->WantGroupDialog(Name_Z("AFTER_IMPACT"));
    return c->Request(State::WAIT);
}

void TakeFallDamage(PlayerMove_G* c) {
    const f32 beyond = c->JumpTopHeight - c->Position.y - c->GetPlayerPP(Slot::HurtingDrop);
    if (beyond <= 0) return;
    const s32 forHeight = TruncToS16(RatioOrZero(beyond, c->GetPlayerPP(Slot::DropPerDamage)));
    Hurt(c, forHeight + DamageByDifficulty(UsualDamage) + 1);
}

/// Makes the hero run on without stopping. The stick turns him only slowly.
void RunOnFire(PlayerMove_G* c, f32 dt) {
    constexpr f32 Steering = 2; // how hard the stick pushes him aside, in units / s²
    const Vec3f front = Facing(c), side(front.z, 0, -front.x);
    Vec3f velocity = front * c->GetRunSpeed() + side * (Steering * (c->RunForce * side) * dt);
    velocity.y = c->TotalSpeed.y;
    velocity += c->down * (c->Agent->GetRunningGravity() * dt);
    c->SetWatchTotalSpeed(velocity);
    c->SetTotalSpeed(velocity);
}

/// Takes the cover off the hero and puts it at the point `ImpactVector`. A cover of the kind CarryKind::Chili goes back
/// to its place in the level instead.
void LoseCover(PlayerMove_G* c) {
    constexpr f32 AboveBlow = 0.1f;
    IT_Carrying* load = IT_Carrying::CarriedBy(*c);
    if (!load) return;
    if (load->IsOfKind(CarryKind::Chili)) return load->StopCarryObject(false, true);
    Node_Z* node = ObjectMove_Z::NodeOf(c->GetCarried());
    load->StopCarryObject(true, false);
    if (!node) return;
    node->SetFromWorldTrans(c->ImpactVector + VEC3F_UP * AboveBlow);
    node->Changed();
    node->Update();
}

void LeapOutOfWater(PlayerMove_G* c) {
    constexpr f32 SplashAbove = 0.02f;
    constexpr f32 Weight = 10; // for NoteSetback, which adds up the player's failures
    PlaySound(c, Sound::Drown);
    PlaySound(c, Sound::Splash);
    c->WantGroupDialog(Name_Z("WATER_IMPACT"));
    c->Agent->SetImpactSound();
    c->SetFireRunTime(0);
    RumblePad(c, Rumble::Long);
    InitAirborneState(c);
    StartTunedJump(c, Slot::WaterJumpHeight);
    const Vec3f surface = c->Position + VEC3F_UP * SplashAbove;
    PlayEffect(c, Name_Z("FX_Plonge"), &surface);
    PlayEffect(c, Stars);
    PST_TOOLS_SetAnim(c, Anim::OutOfWater);
    Hurt(c, DamageByDifficulty(UsualDamage));
    NoteSetback(Setback::Skill, Weight);
}

} // namespace

bool PST_Func_Impact(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return false;
    if (c->StateEntered) return BeginImpact(c);
    const bool burns = c->StateFlag, landed = c->CurrentAnim == Anim::KnockedBackLand;
    WatchJumpTop(c);
    c->SetWatchTotalSpeed(burns ? -c->ImpactVector : c->ImpactVector);
    if (landed)
        PressOntoGround(c);
    else
        PST_TOOLS_UpdateDynamicConstraintJumpSpeed(c, dt, burns, true);
    PST_TOOLS_ManageEffects(c, dt);

    if (!landed && TouchesDown(c)) return LandFromImpact(c);
    if (landed && IsHeroDead()) return c->Request(State::DEATHBLUR);
    if (landed && HasAnimEnded(c, Anim::KnockedBackLand)) return GetUp(c);
    if (!landed) c->Stealth.StartGraceTime();
    return false;
}

bool PST_Func_ImpactFall(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return false;
    if (c->StateEntered) {
        if (CheckSlide(c)) return true;
        PST_TOOLS_InitNormalState(c);
        TakeFallDamage(c);
        const bool fatal = IsHeroDead();
        StartTimedAnim(c, fatal ? Anim::FatalLanding : Anim::HardLanding);
        PlaySound(c, fatal ? Sound::FatalLanding : Sound::HardLanding);
        RumblePad(c, fatal ? Rumble::Long : Rumble::Short);
        c->EventFlags &= ~CreatureEvent::FallsFromJump;
        c->SetFireRunTime(0);
        c->DeathCause = DeathCause::Fall;
    }
    StandStill(c, dt);
    if (c->TimeInState <= c->StateDuration) return false;
    if (!IsHeroDead()) return GetUp(c);
    return c->Request(ScriptMgr().GetNbPlayer() > 1 ? State::WAIT : State::DEATHBLUR);
}

bool PST_Func_FireRun(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    constexpr f32 TrippingRise = 1, BumpCosine = 0.15f;
    if (c->StateLeaving) {
        c->Agent->StopSound(Sound::Burning);
        c->AlignBodyAlways = false;
        c->SetFireRunTime(0);
        return false;
    }
    if (c->StateEntered) {
        PST_TOOLS_InitNormalState(c);
        PlaySound(c, Sound::Burning);
        PST_TOOLS_SetAnim(c, Anim::FireRunStart);
        c->StartDuration = PST_GETCURANIMDURATION(c);
        c->AlignBodyAlways = true;
        c->JumpTopHeight = c->Position.y;
    }
    if (CheckSlide(c) || CheckSlideObject(c) || CheckFall(c) || CheckHits(c)) return true;

    RunOnFire(c, dt);
    if (c->TimeInState > c->StartDuration) PST_TOOLS_SwitchAnim(c, Anim::FireRun);
    if (c->RiseSpeed > TrippingRise) return c->Request(State::DASHFALL);
    if (RunsIntoWall(c, BumpCosine)) return c->Request(State::DASHBUMP);
    if (c->FireRunTime < 1e-6f) return c->Request(State::WAIT);
    PST_TOOLS_ManageEffects(c, dt, Gait::Running);
    return false;
}

bool PST_Func_ImpactHide(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    constexpr f32 Stunned = 2; // seconds
    if (c->StateLeaving) return false;
    if (c->StateEntered) {
        PST_TOOLS_InitNormalState(c);
        PST_TOOLS_SetAnim(c, Anim::Idle);
        c->SetFireRunTime(0);
        PlaySound(c, Sound::Hit);
        LoseCover(c);
    }
    if (c->TimeInState > Stunned) return c->Request(State::WAIT);
    StandStill(c, dt);
    return false;
}

bool PST_Func_ImpactWater(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) {
        c->JumpDescending = false;
        return false;
    }
    if (c->StateEntered) {
        LeapOutOfWater(c);
        if (IsHeroDead()) return c->Request(State::DROWN);
        c->JumpDescending = false;
    }
    const bool landed = c->CurrentAnim == Anim::OutOfWaterLand;
    PST_TOOLS_UpdateDynamicJumpSpeed(c, dt, false, false, landed);
    PST_TOOLS_ManageEffects(c, dt);
    WatchDescent(c);
    if (!landed && TouchesDown(c)) {
        PST_TOOLS_SetAnim(c, Anim::OutOfWaterLand);
        return false;
    }
    if (c->JumpDescending) PST_TOOLS_CheckMagnet(c);
    return landed && IsLandingOver(c, Anim::OutOfWaterLand) && c->Request(State::WAIT);
}
