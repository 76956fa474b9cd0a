// On ice the hero keeps his momentum, even in the air: the stick is only a force on `SlideVelocity`.
#include "AirSteps_G.h"
#include "Smooth_Z.h"
#include "StateTools_G.h"

namespace {

// Adds up forces on `SlideVelocity` and moves the hero by the result. SKIDWAIT covers both
// standing and running; a jump leads to SKIDJUMP, and another press in the air can lead to
// SKIDDOUBLEJUMP. The velocity passes from the ground to the jumps, so he takes off with the speed
// of his run-up. After a plain landing, SKIDJUMP returns to SKIDWAIT on ice and goes to WAIT
// elsewhere, while the double jump ends in WAIT or WALK.
constexpr f32 IceFollowRate = 1.2f;      // for Smooth: how fast the momentum follows his real movement
constexpr f32 SecondJumpLift = 0.5f;     // what a double jump adds to his upward speed, in units a second
constexpr f32 LeastFlightOffIce = 0.25f; // seconds after taking off before he can land

void Glide(PlayerMove_G* c, f32 dt, const Vec3f& push) {
    // Drag grows with the velocity, so a steady push leads to a steady speed of push / drag: with
    // a push of 3 and a drag of 1.5, he settles at 2.
    c->SlideForce =
        push + VEC3F_DOWN * c->GetPlayerPP(Slot::SkidGravity) - c->SlideVelocity * c->GetPlayerPP(Slot::SkidDrag);
    c->SlideVelocity += c->SlideForce * dt;
    c->SetTotalSpeed(c->SlideVelocity);
}

void GlideThroughAir(PlayerMove_G* c, f32 dt) {
    Glide(c, dt, c->RunForce * c->GetPlayerPP(Slot::SkidAirForce));
    c->SetWatchTotalSpeed(c->SlideVelocity);
}

bool CheckSkidJump(PlayerMove_G* c, const PCommand_Z& command) {
    if (!command.Buttons[Button::Jump].JustPressed) return false;
    // Replaces the vertical speed instead of adding to it, and leaves the horizontal momentum
    // alone. With a jump speed of 3, an extra fall of 0.02 and a gravity of 10, it becomes 2.8.
    c->SlideVelocity.y = c->GetPlayerPP(Slot::SkidJumpSpeed) - GetExtraFall() * c->GetPlayerPP(Slot::SkidGravity);
    return c->Request(State::SKIDJUMP);
}

} // namespace

bool PST_Tools_IsSkidUnder(const CreaturesMove_G* c) {
    return c->AsPlayer() && !c->Agent->HasFennimar() && c->GroundNode.IsValid() &&
           GroundKindOf(c->GroundFlags) == GroundKind::Skid;
}

void ScrambleOnIce(CreaturesMove_G* c) {
    // Above 0 only while the stick points against the movement. With a velocity of 2 along x and a
    // stick force of -0.5 along x, it is 1; with both in the same direction, it is 0 and the
    // animation keeps its normal speed.
    const f32 against = Max(-(c->SlideVelocity * c->RunForce), 0.0f);
    PST_TOOLS_SetAnimSpeed(c, 1 + against * c->GetPlayerPP(Slot::SkidAnimSpeedFactor));
    c->SetWatchTotalSpeed(c->RunForce);
}

bool PST_Func_SkidWait(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return false;
    if (c->StateEntered) {
        PST_TOOLS_InitNormalState(c);
        c->SlideVelocity = {c->VerySmoothEffectiveSpeed.x, 0, c->VerySmoothEffectiveSpeed.z};
        PST_TOOLS_SetAnim(c, Anim::SkidWait);
    } else {
        // Pulls the momentum towards the movement that really took place, so a wall that stops him
        // uses it up bit by bit.
        c->SlideVelocity = Smooth(c->SlideVelocity, c->EffectiveSpeed, IceFollowRate, dt);
    }
    if (!PST_Tools_IsSkidUnder(c)) return c->Request(State::WAIT);

    // During a search the stick gives no push, but gravity and drag still act, so he slides on and
    // slows down.
    Glide(c, dt, PST_DoesSmelloSearch(c, command) ? VEC3F_NULL : c->RunForce * c->GetPlayerPP(Slot::SkidRunForce));
    if (c->RunForce.GetNorm() > StickTouched) {
        if (c->CurrentAnim == Anim::SkidWait) PST_TOOLS_SetAnim(c, Anim::SkidRun);
        ScrambleOnIce(c);
    } else {
        PST_TOOLS_SwitchAnim(c, Anim::SkidWait);
    }
    PST_TOOLS_ManageEffects(c, dt);
    SpeakWhenBored(c);
    return CheckSearch(c, command) || CheckCarry(c, command) || CheckPlayerHit(c) || CheckSkidJump(c, command);
}

/// Nothing asks for this state: the hero runs on ice in SKIDWAIT.
bool PST_Func_SkidRun(PlayerMove_G* c, f32 dt, PCommand_Z& command) { return false; }

bool PST_Func_SkidJump(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) {
        // Runs however the state ends, so a hit in mid-air also gives him back his hold on the
        // ground.
        ClearMixAnim(c);
        c->EnableFlag(MoverFlag::SticksToGround);
        return false;
    }
    if (c->StateEntered) {
        BeginDrop(c);
        c->JumpDescending = false;
        PST_TOOLS_SetAnim(c, Anim::SkidJump);
        SoundTakeOff(c);
    }
    WatchDrop(c);
    GlideThroughAir(c, dt);
    // The press that started this jump can still count as new in the first frame, and must not use
    // up the double jump.
    if (!c->StateEntered && command.Buttons[Button::Jump].JustPressed &&
        HasRoomForDoubleJump(c, c->HeightAboveGround)) {
        // Adds to the present vertical speed: a rise of 1 becomes 1.5, but a fall of -1 only slows
        // to -0.5.
        c->SlideVelocity.y += SecondJumpLift;
        return c->Request(State::SKIDDOUBLEJUMP);
    }
    if (CheckPlayerHit(c)) return true;

    if (c->CurrentAnim == Anim::SkidJumpLand) {
        if (!PST_Tools_IsSkidUnder(c)) return c->Request(State::WAIT);
        return CheckSkidJump(c, command) || (HasAnimEnded(c, Anim::SkidJumpLand) && c->Request(State::SKIDWAIT));
    }
    WatchDescent(c);
    if (TouchesDown(c) && CheckHardLanding(c)) return true;
    // Without the minimum time, contact with the ice during the take-off would count as a landing.
    if (c->TimeInState <= LeastFlightOffIce ||
        !c->HasFlag(MoverFlag::OnGround | MoverFlag::HitFloor | MoverFlag::Repelled))
        return false;
    if (!PST_Tools_IsSkidUnder(c)) return c->Request(State::WAIT);
    PST_TOOLS_SetAnim(c, Anim::SkidJumpLand);
    SoundLanding(c);
    return false;
}

bool PST_Func_SkidDoubleJump(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    constexpr s32 Landing = Anim::SkidDoubleJumpLand;
    if (c->StateLeaving) {
        StopEffect(c, DoubleJumpSparks);
        return EndJump(c);
    }
    if (c->StateEntered) {
        BeginDrop(c);
        c->JumpLanded = c->JumpDescending = false;
        PST_TOOLS_SetAnim(c, Anim::SkidDoubleJump);
        SoundJump(c, Sound::DoubleJump);
        SparkAtSpine(c);
        return false;
    }
    WatchDrop(c);
    const bool upright = !PST_TOOLS_IsRollingFromAnim(c);
    if (upright) ReachForEdges(c, Landing);
    if ((upright && CheckWallClimb(c, command)) || CheckGrab(c) || CheckHits(c)) return true;

    if (upright) {
        WatchDescent(c);
        if (AwaitLanding(c, Landing)) return false;
        if (TouchesDown(c) && CheckWhereItLands(c)) return true;
        // The exchange sets the flag as it reads it, so the landing sound plays only at the first
        // touchdown and later frames go on to the checks below.
        if (TouchesDown(c) && !std::exchange(c->JumpLanded, true)) {
            SoundLanding(c);
            return false;
        }
    }
    if (CheckBall(c, command) || CheckPole(c, command)) return true;

    if (c->CurrentAnim == Landing) {
        if (CheckJump(c, command)) return true;
        if (WantsToGo(c)) return c->Request(State::WALK);
        if (IsLandingOver(c, Landing)) return c->Request(State::WAIT);
    }
    GlideThroughAir(c, dt);
    return false;
}
