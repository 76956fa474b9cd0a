// Falling and jumping. The state of a jump includes its landing animation.
// How high and how far each jump goes is tuned on the disc: see Slot_G.h.
#include "AirSteps_G.h"
#include "IT_Break.h"
#include "IT_Switch.h"
#include "Random_Z.h"
#include "StateTools_G.h"

namespace {

constexpr Name_Z TakeOffDust("FX_Jump"), LandingPuff("FX_Land"), LandingDust("FX_LandDust");

struct JumpKind {
    Slot height; ///< the next two slots are the length and the speed
    s32 anim, landing;
};
constexpr JumpKind Plain = {Slot::JumpHeight, Anim::Jump, Anim::JumpLand};
constexpr JumpKind Second = {Slot::DoubleJumpHeight, Anim::DoubleJump, Anim::DoubleJumpLand};
constexpr JumpKind FromDash = {Slot::DashJumpHeight, Anim::DashJump, Anim::DashJumpLand};
constexpr JumpKind Escape = {Slot::EscapeJumpHeight, Anim::Jump, Anim::JumpLand};

// ---- In the air

void TakeOff(CreaturesMove_G* c, const JumpKind& kind) {
    c->down = VEC3F_DOWN;
    c->JumpDescending = false;
    StartTunedJump(c, kind.height);
    PST_TOOLS_SetAnim(c, kind.anim);
}

void BeginJump(CreaturesMove_G* c, const JumpKind& kind) {
    c->JumpLanded = false;
    BeginDrop(c);
    TakeOff(c, kind);
}

bool IsLanding(const CreaturesMove_G* c, const JumpKind& kind) { return c->CurrentAnim == kind.landing; }

bool CheckPoleOrWall(PlayerMove_G* c, PCommand_Z& command) {
    constexpr f32 ClearOfWall = 0.3f; // seconds after taking off before he can climb a wall
    return CheckPole(c, command) || (c->TimeInState > ClearOfWall && CheckWallClimb(c, command));
}

/// Checks for a double jump. It starts only once the hero is coming down, even if the player presses the jump button on
/// the way up.
bool CheckDoubleJump(CreaturesMove_G* c, const PCommand_Z& command) {
    // Seconds after taking off; a press in this time belongs to the first jump. If the frame of the press took 1/15 s,
    // and this one 1/60 s, the two times below differ by 0.05 s for the same press.
    constexpr f32 SamePress = 0.06f;
    return c->JumpDescending && command.Buttons[Button::Jump].SincePress <= c->TimeInState - SamePress &&
           HasRoomForDoubleJump(c, c->GroundDist) && c->Request(State::DOUBLEJUMP);
}

/// Moves the creature through the air as the stick says. Always returns false, so that the state can return it.
bool Fly(CreaturesMove_G* c, f32 dt, const JumpKind& kind) {
    PST_TOOLS_UpdateDynamicJumpSpeed(c, dt, false, false, IsLanding(c, kind));
    PST_TOOLS_ManageEffects(c, dt);
    if (c->JumpDescending) PST_TOOLS_CheckMagnet(c);
    return false;
}

// ---- Landing

bool IsOnDust(const CreaturesMove_G* c) { return GroundMaterialOf(c->GroundFlags) == GroundMaterial::Dust; }
void RaiseDust(CreaturesMove_G* c) { PlayEffect(c, IsOnDust(c) ? LandingDust : LandingPuff, &c->Position); }

/// The hero's landing can break a thing or press a switch.
void Stamp(CreaturesMove_G* c) {
    if (c->AsPlayer()) {
        IT_Break::CollisionWithPlayer(BreakBy::Landing, VEC3F_DOWN);
        IT_Switch::CollisionWithPlayer(SwitchBy::Landing, VEC3F_DOWN);
    }
    SoundLanding(c);
    c->JumpLanded = true;
}

bool CheckWalkOn(CreaturesMove_G* c) { return WantsToGo(c) && c->Request(State::WALK); }

bool CheckMoveOn(CreaturesMove_G* c, const PCommand_Z& command) {
    return CheckWalkOn(c) || CheckRepulsed(c) || CheckJump(c, command);
}

bool LandFromFall(CreaturesMove_G* c) {
    constexpr f32 WalksOn = 0.305f; // a creature that lands at more than this fraction of its run speed walks on
    if (IsOnDust(c)) RaiseDust(c);
    if (CheckHardLanding(c)) return true;
    SoundLanding(c);
    if (Pace(c) > StartsRunning * c->GetRunSpeed()) return c->Request(State::RUN);
    return c->Request(Pace(c) > WalksOn * c->GetRunSpeed() ? State::WALK : State::WAIT);
}

// ---- Off a raft

/// Adds the speed of a free raft nearby to the hero's, so that he can land on it again.
void AddRaftSpeed(PlayerMove_G* c) {
    if (Vec3f drift; c->GetNearestRaftSpeed(drift)) c->SetTotalSpeed(c->TotalSpeed + Vec3f(drift.x, 0, drift.z));
}

void JumpOffRaft(PlayerMove_G* c, const JumpKind& kind) {
    InitAirborneState(c);
    TakeOff(c, kind);
    AddRaftSpeed(c);
}

/// Moves the hero through the air. The stick steers him only where `InRaftJumpZone` is set. Always returns false, so
/// that the state can return it.
bool FlyOffRaft(PlayerMove_G* c, f32 dt, const JumpKind& kind) {
    PST_TOOLS_UpdateDynamicJumpSpeed(c, dt, !c->InRaftJumpZone, false, IsLanding(c, kind));
    PST_TOOLS_ManageEffects(c, dt);
    AddRaftSpeed(c);
    return false;
}

bool CheckAshore(PlayerMove_G* c, const PCommand_Z& command, const JumpKind& kind) {
    if (command.Buttons[Button::Jump].JustPressed && c->Agent->HasJump()) return c->Request(State::JUMP);
    return IsLandingOver(c, kind.landing) && c->Request(State::WAIT);
}

} // namespace

bool PST_Func_Fall(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) {
        ClearMixAnim(c);
        return false;
    }
    if (c->StateEntered) {
        PST_TOOLS_SetAnim(c, Anim::Fall);
        BeginDrop(c);
    }
    WatchDrop(c);
    if (!PST_TOOLS_IsFalling(c, false)) return LandFromFall(c);

    if (CheckBall(c, command) || CheckHits(c)) return true;
    const bool justLeftEdge = c->TimeInState < c->GetPlayerPP(Slot::LateJumpTime);
    if (justLeftEdge && (CheckRepulsed(c) || CheckJump(c, command))) return true;
    PST_TOOLS_UpdateJumpSpeed(c, dt);
    PST_TOOLS_ManageEffects(c, dt);
    return false;
}

bool PST_Func_Jump(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return EndJump(c);
    PlayerMove_G* hero = c->AsPlayer(); // null for other creatures, which jump only off slides
    if (c->StateEntered) {
        SoundTakeOff(c);
        BeginJump(c, Plain);
        PlayEffectOnSlope(c, TakeOffDust);
    }
    WatchDrop(c);
    if (hero) ReachForEdges(hero, Plain.landing);
    if (CheckGrab(c) || CheckBall(c, command)) return true;

    WatchDescent(c);
    if (TouchesDown(c) && CheckWhereItLands(c)) return true;
    AwaitLanding(c, Plain.landing);
    if (TouchesDown(c) && !c->JumpLanded) {
        Stamp(c);
        return false;
    }
    if (CheckPlayerHit(c) || CheckHiddenHit(c, State::IMPACT) || CheckEnemyHit(c) ||
        (hero && CheckPoleOrWall(hero, command)) || CheckDoubleJump(c, command))
        return true;

    if (IsLanding(c, Plain)) {
        RaiseDust(c);
        if (CheckMoveOn(c, command)) return true;
        if (IsLandingOver(c, Plain.landing)) return c->Request(State::WAIT);
    }
    return Fly(c, dt, Plain);
}

bool PST_Func_DoubleJump(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) {
        StopEffect(c, DoubleJumpSparks);
        return EndJump(c);
    }
    if (c->StateEntered) {
        SoundJump(c, Sound::Jump);
        BeginJump(c, Second);
        PlayEffect(c, DoubleJumpSparks);
    }
    WatchDrop(c);
    // In the middle of a somersault he can't catch a ledge, climb a wall or land on the ground.
    const bool upright = !PST_TOOLS_IsRollingFromAnim(c);
    if (upright) ReachForEdges(c, Second.landing);
    if ((upright && CheckWallClimb(c, command)) || CheckGrab(c) || CheckHits(c) || CheckBall(c, command)) return true;

    WatchDescent(c);
    if (upright) {
        if (TouchesDown(c) && CheckWhereItLands(c)) return true;
        if (AwaitLanding(c, Second.landing)) return false;
        if (TouchesDown(c) && !c->JumpLanded) {
            RaiseDust(c);
            StopEffect(c, DoubleJumpSparks);
            Stamp(c);
            return false;
        }
    }
    if (CheckPole(c, command)) return true;

    if (IsLanding(c, Second)) {
        if (CheckWalkOn(c)) return true;
        if (IsLandingOver(c, Second.landing)) return c->Request(State::WAIT);
    }
    return Fly(c, dt, Second);
}

bool PST_Func_DashJump(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return EndJump(c);
    if (c->StateEntered) {
        SoundTakeOff(c);
        BeginJump(c, FromDash);
        PlayEffectOnSlope(c, TakeOffDust);
    }
    WatchDrop(c);
    ReachForEdges(c, FromDash.landing);
    if (CheckGrab(c) || CheckBall(c, command)) return true;

    WatchDescent(c);
    if (TouchesDown(c) && !IsLanding(c, FromDash)) {
        if (CheckWhereItLands(c)) return true;
        PST_TOOLS_SwitchAnim(c, FromDash.landing);
        Stamp(c);
        return false;
    }
    if (CheckHits(c) || CheckPoleOrWall(c, command) || CheckDoubleJump(c, command)) return true;

    if (IsLanding(c, FromDash)) {
        RaiseDust(c);
        if (c->RunForce.GetNorm() < StickTouched && c->IsOnGround()) c->SetTotalSpeed(VEC3F_NULL);
        if (CheckMoveOn(c, command)) return true;
        if (IsLandingOver(c, FromDash.landing)) return CheckDash(c, command) || c->Request(State::WAIT);
    }
    // The longer he flies, the more the stick steers him.
    constexpr f32 SteerGain = 5, MostSteer = 10;
    PST_TOOLS_UpdateDynamicConstraintJumpSpeed(c, dt, true, false, 0, Min(SteerGain * c->TimeInState, MostSteer));
    PST_TOOLS_ManageEffects(c, dt);
    return false;
}

bool PST_Func_DegagJump(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    // The stick doesn't brake this jump. Otherwise, a player who pushes against the wall could stay stuck.
    constexpr f32 Braking = 0, Steering = 0.1f;
    // After `GivesUpAfter` seconds, the jump ends unless he falls faster than `Falling` (in body heights per second).
    // This needs his measured speed: if he is still stuck, TotalSpeed grows, but he doesn't move.
    constexpr f32 GivesUpAfter = 0.5f, Falling = 0.5f;
    if (c->StateLeaving) {
        c->JumpDescending = false;
        return false;
    }
    if (c->StateEntered) {
        c->JumpDir = {Random() - 0.5f, 0, Random() - 0.5f};
        c->JumpDir.CNormalize();
        InitAirborneState(c);
        TakeOff(c, Escape);
        c->JumpTopHeight = c->Position.y;
        return IsHeroDead() && c->Request(State::DEATHBLUR);
    }
    PST_TOOLS_UpdateDynamicConstraintJumpSpeed(c, dt, false, true, Braking, Steering);
    PST_TOOLS_ManageEffects(c, dt);
    WatchDescent(c);
    if (TouchesDown(c) && !IsLanding(c, Escape)) {
        if (CheckHardLanding(c)) return true;
        PST_TOOLS_SwitchAnimSmoothNoLag(c, Escape.landing, LandingBlend);
        SoundLanding(c);
        return false;
    }

    if (IsLanding(c, Escape)) {
        if (command.Buttons[Button::Jump].JustPressed) return c->Request(State::JUMP);
        c->SetTotalSpeed(VEC3F_NULL);
        if (IsLandingOver(c, Escape.landing)) return c->Request(State::WAIT);
    } else if (c->EffectiveSpeed.y > -Falling * c->Agent->GetPersoHeight() && c->TimeInState > GivesUpAfter) {
        return c->Request(State::WAIT);
    }
    return CheckCaughtInChase(c);
}

bool PST_Func_RaftExitJump(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return EndJump(c);
    if (c->StateEntered) {
        JumpOffRaft(c, Plain);
        SoundTakeOff(c);
        c->JumpDir = VEC3F_NULL;
        PlayEffectOnSlope(c, TakeOffDust);
        return false;
    }
    ReachForEdges(c, Plain.landing);
    if (CheckGrab(c)) return true;

    WatchDescent(c);
    if (TouchesDown(c) && !IsLanding(c, Plain)) {
        if (CheckSurfaces(c, false)) return true;
        IT_Break::CollisionWithPlayer(BreakBy::Landing, VEC3F_DOWN);
        PST_TOOLS_SwitchAnim(c, Plain.landing);
        SoundLanding(c);
        return false;
    }
    if (c->Agent->HasDoubleJump() && command.Buttons[Button::Jump].JustPressed)
        return c->Request(State::RAFTEXITDOUBLEJUMP);
    if (CheckPlayerHit(c) || CheckHiddenHit(c, State::IMPACT) || CheckEnemyHit(c) || CheckPoleOrWall(c, command))
        return true;

    if (IsLanding(c, Plain)) {
        RaiseDust(c);
        if (CheckAshore(c, command, Plain)) return true;
    }
    return FlyOffRaft(c, dt, Plain);
}

bool PST_Func_RaftExitDoubleJump(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) {
        StopEffect(c, DoubleJumpSparks);
        return EndJump(c);
    }
    if (c->StateEntered) {
        JumpOffRaft(c, Second);
        SoundJump(c, Sound::DoubleJump);
        c->SetWatchTotalSpeed(c->GetFront());
        SparkAtSpine(c);
        return false;
    }
    const bool upright = !PST_TOOLS_IsRollingFromAnim(c);
    if (upright) ReachForEdges(c, Second.landing);
    if ((upright && CheckWallClimb(c, command)) || CheckGrab(c) || CheckHits(c)) return true;

    if (upright) WatchDescent(c);
    if (upright && TouchesDown(c) && !IsLanding(c, Second)) {
        if (CheckSurfaces(c, false)) return true;
        RaiseDust(c);
        StopEffect(c, DoubleJumpSparks);
        Stamp(c);
        PST_TOOLS_SwitchAnim(c, Second.landing);
        return false;
    }
    if (CheckPole(c, command) || (IsLanding(c, Second) && CheckAshore(c, command, Second))) return true;
    return FlyOffRaft(c, dt, Second);
}
