// Standing, walking and running: here most creatures spend most of their time, and from here most other moves start.
#include "PlayerMove_G.h"
#include "Random_Z.h"
#include "RtcScriptAgent_G.h"
#include "StateTools_G.h"

namespace {

s32 AnyChaseRun() { return Anim::ChaseRun + Alea(0, 3); }

/// Chooses the hero's next running animation. He takes a long stride to go up a step.
s32 NextPlayerRun(CreaturesMove_G* c) {
    constexpr f32 SteppingUp = 1; // units a second; a hero who rises faster goes up a step
    if (c->CurrentAnim == Anim::RunStepUp) {
        if (!HasAnimEnded(c, Anim::RunStepUp)) return Anim::RunStepUp;
        c->InWalkAnim = false;
        return Anim::Run;
    }
    if (c->RiseSpeed <= SteppingUp || GroundKindOf(c->GroundFlags) == GroundKind::NoDashBump) return Anim::Run;
    RumblePad(c, Rumble::Short);
    c->InWalkAnim = false;
    return Anim::RunStepUp;
}

void PST_TOOLS_ManageRunAnimation(CreaturesMove_G* c) {
    const bool chases = c->Agent->HasChaseAnim();
    if (!chases && !c->AsPlayer()) return PST_TOOLS_SetWalkAnim(c, Anim::Run);
    if (!chases)
        PST_TOOLS_SetWalkAnim(c, NextPlayerRun(c));
    else if (HasAnimEnded(c, c->CurrentAnim))
        PST_TOOLS_SetWalkAnim(c, AnyChaseRun());
}

void PST_TOOLS_ManageWalkAnimation(CreaturesMove_G* c) {
    if (c->CurrentAnim != Anim::Walk) PST_TOOLS_SetAnim(c, Anim::Walk);
}

f32 WalkAnimSpeed(const CreaturesMove_G* c, f32 pace) {
    // The speed of the walking animation is the hero's speed times one of these numbers, but at least 1. The apprentice
    // is as big as a human, so he takes fewer steps than the small hero.
    constexpr f32 HumanSteps = 0.66f, SmallSteps = 5;
    if (!c->AsPlayer()) return RatioOrZero(pace, c->Agent->GetWalkAnimSpeed());
    return Max(1.0f, pace * (c->Agent->HasFennimar() ? HumanSteps : SmallSteps));
}

/// Moves the creature as it is steered. A hero who wants to search comes to a halt first.
void Stride(CreaturesMove_G* c, f32 dt, const PCommand_Z& command) {
    if (PST_DoesSmelloSearch(c, command))
        PST_TOOLS_ResetHSpeed(c, dt);
    else
        PST_TOOLS_UpdateWalkSpeed(c, dt);
}

constexpr f32 FidgetsAfter = 5; // seconds until the idle animation may vary

/// Plays one idle animation after another. The current one ends when `TimeInState` reaches `StartDuration`. If
/// `TimeInState` has also passed `StateTimer` by then, the next one may be a variant.
void PassTheTime(PlayerMove_G* c) {
    constexpr f32 Pause = 3; // seconds between two variants of the idle animation
    // Limits for a random number from 0 to 1. Below `StaysIdle`, the usual animation is played; below `FirstVariant`,
    // the first variant; otherwise the second.
    constexpr f32 StaysIdle = 0.5f, FirstVariant = 0.75f;
    const f32 now = c->TimeInState;
    if (now <= c->StartDuration) return;
    SpeakWhenBored(c);

    const f32 chance = now > c->StateTimer ? Random() : 0;
    const s32 anim = chance < StaysIdle ? Anim::Idle : chance < FirstVariant ? Anim::IdleVariant1 : Anim::IdleVariant2;
    PST_TOOLS_SetAnim(c, anim);
    c->StartDuration = now + PST_GETCURANIMDURATION(c);
    if (anim != Anim::Idle) c->StateTimer = c->StartDuration + Pause;
}

bool WantsUturn(CreaturesMove_G* c, const PCommand_Z& command) {
    // The hero turns round only if he is faster than `FullPelt` times his run speed, and the stick is pushed farther
    // than `FirmPush`.
    constexpr f32 FullPelt = 0.75f, FirmPush = 0.5f;
    return c->Agent->HasPelo() && c->VerySmoothEffectiveSpeed.HGetNorm() > FullPelt * c->GetRunSpeed() &&
           command.WantedMove.GetNorm() > FirmPush && PointsBack(c, command.WantedMove);
}

} // namespace

bool PST_Func_Wait(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return false;
    PlayerMove_G* player = c->AsPlayer();
    if (c->StateEntered) {
        PST_TOOLS_SetAnim(c, Anim::Idle);
        if (player) {
            c->JumpDescending = false;
            c->EventFlags &= ~CreatureEvent::FallsFromJump;
            c->StartDuration = PST_GETCURANIMDURATION(c);
            c->StateTimer = FidgetsAfter;
        }
        PST_TOOLS_InitNormalState(c);
        c->Agent->SetCollisionMessageAction(0);
        if (player && player->Respawning) FadeInAfterRespawn(player);
    }
    // A cutscene or the start of a mission has put the hero on his feet while he was dying.
    if (player && IsHeroDead() && !RtcScriptAgent_G::IsPlayingRtc) return c->Request(State::DEATHBLUR);
    if (player) PassTheTime(player);

    if (CheckHitsWithoutHide(c) || CheckEnemy(c, dt) || CheckCarry(c, command) || CheckWallClimb(c, command) ||
        CheckPunch(c, command) || CheckSurfaces(c) || CheckRepulsed(c) || CheckJump(c, command) || CheckFall(c) ||
        CheckSearch(c, command))
        return true;

    if (player && PST_TOOLS_IsGroundUnderFeetNow(c)) player->Stealth.JustReleased = false;
    PST_TOOLS_UpdateWalkSpeed(c, dt);
    if (Pace(c) > StartsWalking * c->GetRunSpeed()) return c->Request(State::WALK);
    PST_TOOLS_ManageEffects(c, dt);
    return false;
}

bool PST_Func_Walk(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return false;
    if (c->StateEntered) {
        PST_TOOLS_InitNormalState(c);
        c->JumpDescending = false;
        PST_TOOLS_SetAnim(c, Anim::Walk);
    }
    if (CheckCarry(c, command) || CheckHits(c) || CheckRepulsed(c) || CheckJump(c, command) || CheckDash(c, command))
        return true;
    if (!PST_TOOLS_IsGroundUnderFeet(c)) return c->Request(State::FALL);
    if (CheckNotice(c, dt) || CheckSurfaces(c) || CheckPunch(c, command) || CheckAttacks(c) || CheckEdge(c, command))
        return true;

    if (c->StateEntered) PST_TOOLS_AddAnim(c, Anim::Run);
    PST_TOOLS_ManageWalkAnimation(c);
    Stride(c, dt, command);

    const f32 pace = Pace(c);
    if (pace < StopsWalking * c->GetRunSpeed()) {
        // Limits in seconds, for a creature that has become too slow to walk. If it was in RUN less than `JustRan` ago,
        // it goes to RUNEND. If it left WAIT more than `JustStood` ago, or has walked for more than `ShortestWalk`, it
        // goes back to WAIT. Otherwise it has only just set out, and stays in this state.
        constexpr f32 JustRan = 0.1f, JustStood = 0.4f, ShortestWalk = 0.3f;
        const f32 sinceRun = c->TimeSinceState(State::RUN);
        if (sinceRun > 0 && sinceRun < JustRan) return c->Request(State::RUNEND);
        if (c->TimeSinceState(State::WAIT) > JustStood || c->TimeInState > ShortestWalk) return c->Request(State::WAIT);
    }
    if (pace > StartsRunning * c->GetRunSpeed()) return c->Request(State::RUN);
    PST_TOOLS_SetAnimSpeed(c, WalkAnimSpeed(c, pace));
    PST_TOOLS_ManageEffects(c, dt, Gait::Walking);
    return false;
}

bool PST_Func_Run(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return false;
    if (c->StateEntered) {
        PST_TOOLS_InitNormalState(c);
        if (c->Agent->HasChaseAnim()) PST_TOOLS_SetAnim(c, AnyChaseRun());
    }
    if (CheckCarry(c, command) || CheckHits(c) || CheckRepulsed(c) || CheckJump(c, command) || CheckDash(c, command) ||
        CheckEdge(c, command) || CheckFall(c) || CheckPunch(c, command) || CheckEnemy(c, dt) || CheckSurfaces(c))
        return true;

    PST_TOOLS_ManageRunAnimation(c);
    Stride(c, dt, command);
    if (Pace(c) < StopsRunning * c->GetRunSpeed()) return c->Request(State::WALK);
    if (WantsUturn(c, command)) return c->Request(State::RUNUTURNSTART);
    PST_TOOLS_SetAnimSpeed(c, RatioOrZero(Pace(c), c->Agent->GetRunAnimSpeed()));
    PST_TOOLS_ManageEffects(c, dt, Gait::Running);
    return false;
}

bool PST_Func_RunEnd(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    constexpr f32 SearchesAfter = 0.1f; // seconds until the hero can start a search
    if (c->StateLeaving) return false;
    if (c->StateEntered) {
        PST_TOOLS_InitNormalState(c);
        c->SetTotalSpeed(VEC3F_NULL);
        PST_TOOLS_SetAnim(c, Anim::RunEnd);
    }
    if (HasAnimEnded(c, Anim::RunEnd) || WantsToGo(c)) return c->Request(State::WAIT);
    return CheckCarry(c, command) || CheckPlayerHit(c) || (c->TimeInState > SearchesAfter && CheckSearch(c, command)) ||
           CheckHiddenHit(c) || CheckEnemyHit(c) || CheckRepulsed(c) || CheckJump(c, command) ||
           CheckDash(c, command) || CheckEdge(c, command) || CheckFall(c) || CheckPunch(c, command) ||
           CheckEnemy(c, dt) || CheckSurfaces(c);
}

bool PST_Func_NearFall(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    constexpr f32 HeardAfter = 0.1f; // seconds until Sound::Teeter begins
    bool& heard = c->StateFlag;
    if (c->StateLeaving) {
        c->Agent->StopSound(Sound::Teeter);
        return false;
    }
    if (c->StateEntered) {
        BeginTimedState(c, Anim::Teeter);
        heard = false;
    }
    if (CheckTimeUp(c) || CheckHitsWithoutHide(c) || CheckEnemy(c, dt) || CheckPunch(c, command) || CheckSurfaces(c) ||
        CheckCarry(c, command) || CheckRepulsed(c) || CheckJump(c, command) || CheckFall(c) || CheckSearch(c, command))
        return true;

    if (c->TimeInState > HeardAfter && !std::exchange(heard, true)) PlaySound(c, Sound::Teeter);
    // A stick that is pushed all the way means that the player wants the hero to go over the edge. This state would
    // hold him back, so go to WAIT, in which he can walk on.
    if (command.Stick.GetNorm() > FullStick) return c->Request(State::WAIT);
    StandStill(c, dt);
    return false;
}

bool PST_Func_RunUturnStart(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return false;
    if (c->StateEntered) {
        BeginTimedState(c, Anim::RunUturnStart);
        c->StateDir = Facing(c) * c->TotalSpeed.GetNorm();
    }
    if (CheckFall(c) || CheckHits(c) || CheckTimeUp(c, State::RUNUTURNEND)) return true;
    Brake(c, dt);
    c->SetMyPositionToFaceNow(c->Position + c->StateDir);
    return false;
}

bool PST_Func_RunUturnEnd(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return false;
    if (c->StateEntered) {
        BeginTimedState(c, Anim::RunUturnEnd);
        TurnRound(c);
    }
    if (CheckFall(c) || CheckHits(c)) return true;
    PST_TOOLS_UpdateWalkSpeed(c, dt);
    if (CheckTimeUp(c)) return true;
    PST_TOOLS_ManageEffects(c, dt, Gait::Running);
    return false;
}
