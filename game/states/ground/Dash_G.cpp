// The sprint: fast, hard to steer, and it ends badly at a wall or a rise.
#include "StateTools_G.h"

namespace {

constexpr Name_Z Streaks("FX_Dash");
// StopSteps stops a sound only if its number is above 0, so this value means that no steps have
// sounded yet in this dash.
constexpr s32 Silent = -1;

void PST_TOOLS_ManageDashAnimation(PlayerMove_G* c, const PCommand_Z& command) {
    // He leans when the stick points to the side by more than `Leaning`, but not in the first `LeansAfter` seconds.
    constexpr f32 Leaning = 0.8f, LeansAfter = 0.5f;
    // Until then the stick counts as centred. Later, 0.9 gives the lean to the right and -0.9 the
    // one to the left, while a stick at exactly 0.8 still gives Anim::Dash.
    const f32 side = c->TimeInState > LeansAfter ? command.Stick.x : 0;
    PST_TOOLS_SwitchAnim(c, side > Leaning ? Anim::DashLeanRight : side < -Leaning ? Anim::DashLeanLeft : Anim::Dash);
}

// A hero who sets off right next to a wall or a rise gets 0.2 seconds without a mishap. The trip
// is tested before the wall, so it wins when both apply.
bool CheckMishaps(PlayerMove_G* c) {
    constexpr f32 SafeStart = 0.2f, TrippingRise = 0.75f, BumpCosine = 0.75f;
    if (c->TimeInState <= SafeStart) return false;
    // This kind of ground only rules out the trip. A wall can still make him bump there.
    if (GroundKindOf(c->GroundFlags) != GroundKind::NoDashBump && c->RiseSpeed > TrippingRise)
        return c->Request(State::DASHFALL);
    return RunsIntoWall(c, BumpCosine) && c->Request(State::DASHBUMP);
}

bool CheckUturn(PlayerMove_G* c) {
    constexpr f32 AfterStanding = 0.2f, AfterTurning = 0.3f; // seconds in which he can't turn round
    // Without this pause, a stick that points back just after a U-turn could start the next one at
    // once. A negative time since DASHUTURNSTART passes without a look at DASHUTURNEND.
    const bool rested =
        c->TimeSinceState(State::DASHUTURNSTART) < 0 || c->TimeSinceState(State::DASHUTURNEND) > AfterTurning;
    return c->TimeSinceState(State::WAIT) > AfterStanding && rested && PointsBack(c, c->CommandMove) &&
           c->Request(State::DASHUTURNSTART);
}

/// Ends the dash soon after the player has let go of Button::Dash or the stick. `StateTimer` counts the seconds since
/// then.
bool CheckLetGo(PlayerMove_G* c, f32 dt, const PCommand_Z& command) {
    constexpr f32 RunsOnFor = 0.1f; // seconds
    // Letting go during the start animation doesn't count. Afterwards, with frames of 0.04
    // seconds, the timer goes 0.04, 0.08, 0.12, and the third frame requests WAIT. Holding on
    // again before that sets it back to 0.
    const bool held = PST_DoesDash(c, command) || c->CurrentAnim == Anim::DashStart;
    c->StateTimer = held ? 0 : c->StateTimer + dt;
    return c->StateTimer > RunsOnFor && c->Request(State::WAIT);
}

s32 StepsOn(GroundMaterial ground) {
    switch (ground) {
    case GroundMaterial::Grass: return Sound::DashStepsGrass;
    case GroundMaterial::Earth: return Sound::DashStepsEarth;
    case GroundMaterial::Stone: return Sound::DashStepsStone;
    case GroundMaterial::Water: return Sound::DashStepsWater;
    case GroundMaterial::Wood: return Sound::DashStepsWood;
    default: return Sound::DashSteps;
    }
}

/// Stops the sound of the steps, whose number is in `StateCount`.
void StopSteps(PlayerMove_G* c) {
    if (c->StateCount > 0) c->Agent->StopSound(c->StateCount);
}

void SoundSteps(PlayerMove_G* c) {
    const s32 steps = StepsOn(GroundMaterialOf(c->GroundFlags));
    if (c->Agent->GetSoundIsPlaying(steps)) return;
    // This has to come before the assignment, because StopSteps finds the old sound's number in
    // `StateCount`. On the way from grass to stone, it ends the grass steps before the stone steps
    // begin.
    StopSteps(c);
    c->StateCount = steps;
    PlaySound(c, steps);
}

void ShowLeaning(PlayerMove_G* c) {
    if (c->CurrentAnim == Anim::Dash || c->CurrentAnim == Anim::DashStart) return c->Agent->StopSound(Sound::Dash);
    KeepEffect(c, Streaks);
    PlaySound(c, Sound::Dash);
}

f32 DashAnimSpeed(const PlayerMove_G* c, f32 pace) {
    constexpr f32 LongStrides = 0.5f; // the animation is made for a hero at twice his run speed
    // At twice the run speed the ratio is 2, and 0.5 * 2 gives 1 times the agent's parameter. At
    // run speed it is half of that.
    return LongStrides * RatioOrZero(pace, c->GetPlayerPP(Slot::RunSpeed)) * c->Agent->GetParameterRUNANIMSPEED();
}

void StartMishap(PlayerMove_G* c, s32 anim) {
    PST_TOOLS_InitNormalState(c);
    c->SetFireRunTime(0);
    StartTimedAnim(c, anim);
    c->Agent->SetImpactSound();
    RumblePad(c, Rumble::Short);
}

/// Holds the hero on the spot until his animation is over.
bool Recover(PlayerMove_G* c, f32 dt, State next) {
    // These come before the time check, so a fall or a hit can cut the recovery short and `next`
    // is then not requested.
    if (CheckLostGround(c) || CheckHits(c)) return true;
    PST_TOOLS_ResetHSpeed(c, dt);
    if (CheckTimeUp(c, next)) return true;
    PST_TOOLS_ManageEffects(c, dt, Gait::Running);
    return false;
}

} // namespace

bool PST_Func_Dash(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) {
        StopSteps(c);
        c->Agent->StopSound(Sound::Dash);
        c->AlignBodyAlways = false;
        StopEffect(c, Streaks);
        return false;
    }
    if (c->StateEntered) {
        PST_TOOLS_InitNormalState(c);
        PST_TOOLS_SetAnim(c, Anim::DashStart);
        // This measures the current animation, so it must follow PST_TOOLS_SetAnim. After a U-turn
        // it is 0, and the start animation gives way as soon as `TimeInState` is above 0.
        c->StartDuration = c->PreviousState == State::DASHUTURNEND ? 0 : PST_GETCURANIMDURATION(c);
        c->AlignBodyAlways = true;
        c->JumpTopHeight = c->Position.y;
        c->StateTimer = 0;
        // Other states keep their own counts in this field. StopSteps would take a number left
        // over from one of them for a sound.
        c->StateCount = Silent;
    }
    if (CheckCarry(c, command)) return true;
    if (PST_DoesJump(c, command)) return c->Request(State::DASHJUMP);
    if (CheckSurfaces(c, false) || CheckLostGround(c) || CheckHits(c)) return true;
    if (CheckMishaps(c) || CheckUturn(c) || CheckLetGo(c, dt, command)) return true;

    PST_TOOLS_UpdateDashSpeed(c, dt);
    const f32 pace = c->GetLastEffectiveSpeed().HGetNorm();
    // A hero who starts from a standstill is slow at first. If the speed test didn't wait for the
    // start animation, it could send him to WALK before he has got going.
    if (c->TimeInState > c->StartDuration) {
        PST_TOOLS_ManageDashAnimation(c, command);
        if (pace < StopsRunning * c->GetRunSpeed()) return c->Request(State::WALK);
    }
    ShowLeaning(c);
    SoundSteps(c);
    PST_TOOLS_SetAnimSpeed(c, DashAnimSpeed(c, pace));
    PST_TOOLS_ManageEffects(c, dt, Gait::Running);
    c->JumpTopHeight = c->Position.y;
    return false;
}

bool PST_Func_DashFall(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return false;
    if (c->StateEntered) {
        StartMishap(c, Anim::DashTumble);
        // Taken on entry, before the first Brake, so it holds the speed with which he tripped.
        c->StateDir = c->EffectiveSpeed;
    }
    if (CheckLostGround(c) || CheckHits(c) || CheckTimeUp(c)) return true;
    Brake(c, dt);
    return false;
}

bool PST_Func_DashBump(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return false;
    if (c->StateEntered) StartMishap(c, Anim::DashBump);
    return Recover(c, dt, State::WAIT);
}

bool PST_Func_DashUturnStart(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return false;
    if (c->StateEntered) {
        // A stick in the middle gives the left turn. DASHUTURNEND takes the side from this
        // animation, as the stick may have moved by then.
        BeginTimedState(c, command.Stick.x > 0 ? Anim::DashUturnStartRight : Anim::DashUturnStartLeft);
        c->StateDir = c->EffectiveSpeed;
        PlaySound(c, Sound::DashUturn);
    }
    if (CheckLostGround(c) || CheckHits(c) || CheckTimeUp(c, State::DASHUTURNEND)) return true;
    KeepEffect(c, Streaks);
    Brake(c, dt);
    return false;
}

bool PST_Func_DashUturnEnd(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return false;
    if (c->StateEntered) {
        PST_TOOLS_InitNormalState(c);
        // Must be read before StartTimedAnim replaces the animation, or he would finish each turn
        // to the left.
        const bool right = c->CurrentAnim == Anim::DashUturnStartRight;
        StartTimedAnim(c, right ? Anim::DashUturnEndRight : Anim::DashUturnEndLeft);
        TurnRound(c);
    }
    return Recover(c, dt, State::DASH);
}
