// Standing and walking with a load, and hiding under one.
#include "CarryRules_G.h"
#include "Smooth_Z.h"
#include "Vectors_G.h"

namespace {

/// The `StateCount` of CARRYWALK: what the creature walked on in the last frame.
enum Footing : s32 { Firm, Ice, Glue };
/// The seconds for which the creature turns gently after CARRYWALK has started, or after it has stepped onto ice or
/// back onto firm ground. `StateTimer` counts them down.
constexpr f32 GentleTime = 0.5f;
constexpr f32 Gently = 1.2f;    // a rate for Smooth: on ice, and for gentle turns
constexpr f32 Standing = 0.01f; // units a second; a slower creature counts as standing

Vec3f LevelSpeed(const CreaturesMove_G* c) { return Level(c->VerySmoothEffectiveSpeed); }

bool CheckSwing(CreaturesMove_G* c, const PCommand_Z& command) {
    return PST_DoesUseStick(c, command) && c->Request(State::CARRYUSESTICK);
}

bool CheckTheft(CreaturesMove_G* c) { return PST_TOOLS_DoesAttackThief(c) && c->Request(State::ATTACKTHIEF); }

/// The creature keeps its load on a step down, but drops it in a deeper fall.
bool CheckDrop(CreaturesMove_G* c) {
    if (PST_TOOLS_IsGroundUnderFeetNow(c)) {
        c->JumpTopHeight = c->Position.y;
        return false;
    }
    return c->JumpTopHeight - c->Position.y > c->GetPlayerPP(Slot::CarryDrop) && PST_TOOLS_IsFalling(c, true) &&
           DropFor(c, State::FALL);
}

void WalkInGlue(CreaturesMove_G* c, f32 dt, bool searches) {
    constexpr f32 Plodding = 0.5f; // the speed of the animation
    c->StateCount = Glue;
    const Vec3f velocity =
        c->RunForce.GetNorm() < StartsCreeping ? VEC3F_NULL : c->RunForce * c->GetPlayerPP(Slot::StickyRunSpeed);
    if (searches)
        PST_TOOLS_ResetHSpeed(c, dt);
    else
        c->SetTotalSpeed(velocity);
    c->SetWatchTotalSpeed(velocity);
    PST_TOOLS_SetAnimSpeed(c, Plodding);
}

void WalkOnIce(CreaturesMove_G* c, f32 dt, bool searches) {
    constexpr f32 LoadedPush = 1.1f; // with a load, the stick's push on ice is stronger by this factor
    if (std::exchange(c->StateCount, Ice) == Ice) {
        c->SlideVelocity = Smooth(c->SlideVelocity, c->EffectiveSpeed, Gently, dt);
    } else {
        c->StateTimer = GentleTime;
        c->SlideGrip = 0;
    }
    c->SlideGrip = Smooth(c->SlideGrip, c->GetPlayerPP(Slot::SkidDrag), Gently, dt);
    c->SlideForce = VEC3F_DOWN * c->GetPlayerPP(Slot::SkidGravity) - c->SlideVelocity * c->SlideGrip;
    if (!searches) c->SlideForce += c->RunForce * (LoadedPush * c->GetPlayerPP(Slot::SkidRunForce));
    c->SlideVelocity += c->SlideForce * dt;
    c->SetTotalSpeed(c->SlideVelocity);

    if (c->RunForce.GetNorm() <= StickTouched) return c->SetWatchTotalSpeed(c->GetFront());
    ScrambleOnIce(c);
}

void WalkOnFirmGround(CreaturesMove_G* c, f32 dt, bool searches) {
    if (std::exchange(c->StateCount, Firm) != Firm) c->StateTimer = GentleTime;
    c->SlideForce = VEC3F_NULL;
    c->SlideVelocity = LevelSpeed(c);
    if (searches)
        PST_TOOLS_ResetHSpeed(c, dt);
    else
        PST_TOOLS_UpdateWalkSpeed(c, dt);
    PST_TOOLS_SetAnimSpeed(c, RatioOrZero(c->EffectiveSpeed.HGetNorm(), c->Agent->GetRunAnimSpeed()));
}

} // namespace

bool PST_Func_CarryWait(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return false;
    if (c->StateEntered) {
        if (!BeginCarryMove(c, CarryMove::Wait)) return c->Request(State::WAIT);
        c->JumpTopHeight = c->Position.y;
    }
    if (!IT_Carrying::CarriedBy(*c)) return c->Request(State::WAIT);
    if (PlayerMove_G* player = c->AsPlayer()) SpeakWhenBored(player);
    if (CheckSearch(c, command) || CheckLoadLost(c) || CheckSwing(c, command) || CheckTheft(c) ||
        CheckPutDown(c, command))
        return true;
    if (PST_DoesUseHide(c)) return c->Request(State::CARRYHIDE);
    if (CheckEnemyCarrierHit(c) || CheckHiddenHit(c) || CheckCarrierHit(c)) return true;

    PST_TOOLS_UpdateWalkSpeed(c, dt);
    if (CheckDrop(c)) return true;
    if (PST_TOOLS_IsGroundUnderFeetNow(c) && Pace(c) > StartsWalking * c->GetRunSpeed())
        return c->Request(State::CARRYWALK);
    PST_TOOLS_ManageEffects(c, dt);
    return false;
}

bool PST_Func_CarryWalk(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return false;
    if (c->StateEntered) {
        if (!BeginCarryMove(c, CarryMove::Walk)) return c->Request(State::WAIT);
        c->SlideForce = VEC3F_NULL;
        c->SlideVelocity = LevelSpeed(c);
        c->JumpTopHeight = c->Position.y;
        c->StateCount = Firm;
        c->StateTimer = GentleTime;
    }
    if (CheckLoadLost(c) || (PST_DoesFly(c) && c->Request(State::FLY)) || CheckSwing(c, command) || CheckDrop(c))
        return true;
    if (PST_TOOLS_IsGroundUnderFeetNow(c) && c->EffectiveSpeed.HGetNorm() < Standing)
        return c->Request(PST_DoesUseHide(c) ? State::CARRYHIDE : State::CARRYWAIT);
    if (CheckPutDown(c, command) || CheckTheft(c) || CheckHiddenHit(c) || CheckCarrierHit(c) || CheckEnemyCarrierHit(c))
        return true;

    const Vec3f looked = c->WatchTotalSpeed;
    const bool searches = PST_DoesSmelloSearch(c, command);
    if (PST_Tools_IsSkickyUnder(c))
        WalkInGlue(c, dt, searches);
    else if (PST_Tools_IsSkidUnder(c))
        WalkOnIce(c, dt, searches);
    else
        WalkOnFirmGround(c, dt, searches);
    if (c->StateTimer > 0) {
        c->StateTimer -= dt;
        c->SetWatchTotalSpeed(Smooth(looked, c->WatchTotalSpeed, Gently, dt));
    }
    PST_TOOLS_ManageEffects(c, dt, Gait::Walking);
    return false;
}

/// Hides the hero under his load. The current animation tells whether he is going under it, hiding or coming out.
bool PST_Func_CarryHide(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return false;
    if (c->StateEntered) {
        PST_TOOLS_InitNormalState(c);
        PST_TOOLS_SetAnim(c, c->PreviousState == State::CARRYPICKUP ? Anim::CoverWait : Anim::CoverGoUnder);
        c->StartDuration = PST_TOOLS_GetAnimLength(c, c->CurrentAnim);
    }
    if (CheckLoadLost(c) || CheckPutDown(c, command) || CheckCarrierHit(c)) return true;

    const bool steered = command.WantedMove.GetNorm2() > 1e-6f;
    if (c->CurrentAnim == Anim::CoverGoUnder) {
        if (c->TimeInState > c->StartDuration) PST_TOOLS_SetAnim(c, Anim::CoverWait);
    } else if (c->CurrentAnim == Anim::CoverComeOut) {
        if (CheckTimeUp(c, State::CARRYWALK)) return true;
    } else if (steered && c->EffectiveSpeed.HGetNorm() >= Standing) {
        StartTimedAnim(c, Anim::CoverComeOut);
        c->StateDuration += c->TimeInState;
    }
    if (PST_TOOLS_IsFalling(c, true)) return DropFor(c, State::FALL);
    if (CheckSearch(c, command)) return true;

    if (steered && c->CurrentAnim != Anim::CoverGoUnder)
        PST_TOOLS_UpdateWalkSpeed(c, dt);
    else
        PST_TOOLS_ResetHSpeed(c, dt);
    PST_TOOLS_ManageEffects(c, dt);
    return false;
}
