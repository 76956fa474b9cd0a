// On a tightrope. The hero leans more and more to one side, and the stick pushes him back. When he leans too far, he
// slips, hangs on and gets up again.
#include "LevelAgent_G.h"
#include "LinkMoves_G.h"
#include "Random_Z.h"
#include "RopeSteps_G.h"
#include "Smooth_Z.h"
#include "StateTools_G.h"

namespace {

// Runs the states on a rope round one shared value, LeanAngle, which outlives each state.
// CheckBalance turns the hero along the rope, lets the lean grow, applies the stick and tilts him;
// past the limit it asks for FALLAGGRIPROPE, which brings the lean down and returns to WAITROPE.
// The ways of getting on also end in WAITROPE, from which he walks or turns. Each state handles
// its leaving call before CheckRopeGone, because LeaveRope has already cleared the rope by then
// and the cleanup would otherwise be skipped.
void TakeStance(PlayerMove_G* c) { c->KeepGroundNormal = c->AlignBodyOnGround = c->AlignBodyAlways = true; }

/// Cleans up in the last call of a state. Always false, so that the state can return it.
bool EndStance(PlayerMove_G* c) {
    c->KeepGroundNormal = c->AlignBodyOnGround = c->AlignBodyAlways = false;
    c->SetSupportNode({});
    ClearMixAnim(c);
    return false;
}

void ShowLean(PlayerMove_G* c) {
    if (Abs(c->LeanAngle) <= c->GetPlayerPP(Slot::RopeLeanShown)) return ClearMixAnim(c);
    const PlayAnim_Z* player = c->Agent->GetPlayer().Get();
    // The mix is set only when the layer doesn't hold this animation yet, not in every frame of
    // the lean.
    if (player && player->GetLayer(OverlayLayer).animation.Get() != c->Agent->GetAnimation(Anim::RopeLean).Get())
        PST_TOOLS_SetMixAnim(c, Anim::RopeLean);
}

/// Updates the hero's balance for one frame. True when he loses it.
bool UpdateAnglePenche(PlayerMove_G* c, f32 dt) {
    constexpr f32 Least = 0.08f; // radians: he never stands quite upright
    f32& lean = c->LeanAngle;
    // The growth below is a multiplication, so a lean of 0 would stay 0 for good. A lean of 0.03
    // becomes 0.08 or -0.08, at random.
    if (Abs(lean) < Least) lean = Random() > 0.5f ? Least : -Least;
    // The farther he leans, the faster he tips: with a growth of 1 and a frame of 0.02 s, 0.5
    // becomes 0.51. The lean doesn't grow while interactions are frozen.
    if (!LevelAgent().PlayerInteractionsFreezed()) lean *= 1 + dt * c->GetPlayerPP(Slot::RopeLeanGrowth);
    ShowLean(c);
    // Only the sideways part of the stick counts, so pushing straight ahead changes nothing. The
    // push gets stronger with the lean: with a gain of 2, it is doubled at a lean of 0.5.
    if (IsStickPushed(c))
        lean += dt * (1 + Abs(lean) * c->GetPlayerPP(Slot::RopeLeanGain)) * (c->RunForce * (VEC3F_UP ^ Facing(c)));
    // LeanAngle keeps its value here, because FALLAGGRIPROPE chooses its animation by the sign.
    if (Abs(lean) > c->GetPlayerPP(Slot::RopeLeanLimit)) return c->Request(State::FALLAGGRIPROPE);
    TiltOnRope(c, lean);
    return false;
}

bool CheckBalance(PlayerMove_G* c, f32 dt, bool invert = false) {
    // Turning comes first, since both the stick's sideways part and the tilt are measured from
    // where he faces.
    OrientMoveOnRope(c, invert);
    return UpdateAnglePenche(c, dt);
}

bool CheckJumpOff(PlayerMove_G* c, const PCommand_Z& command) {
    // A press in a state's first frame is ignored, so the press that brought him here can't also
    // take him off.
    return !c->StateEntered && command.Buttons[Button::Jump].JustPressed && LeaveRope(c, State::JUMP);
}

bool CheckAnimOver(PlayerMove_G* c, s32 anim, State next = State::WAITROPE) {
    return HasAnimEnded(c, anim) && c->Request(next);
}

// Unlike BeginOnRope, this drops any earlier lean and leaves his speed alone.
void BeginUpright(PlayerMove_G* c, s32 anim) {
    PST_TOOLS_InitNormalState(c);
    PST_TOOLS_SetAnim(c, anim);
    TakeStance(c);
    c->LeanAngle = 0;
}

void GlideOntoRope(PlayerMove_G* c, f32 maxTime) {
    // The target is computed anew on each call, so that he still arrives on the rope if it moves
    // meanwhile.
    c->LinkTarget = StandingPoint(c);
    PST_Tools_SmoothPos(c, maxTime);
}

} // namespace

// ---- Getting on

bool PST_Func_LandRopeJump(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return false;
    if (CheckRopeGone(c)) return true;
    if (c->StateEntered) BeginLeap(c, Anim::RopeJumpOn);
    OrientMoveOnRope(c);
    PST_TOOLS_UpdateTimeForLink(c, StandingPoint(c));
    return c->TimeInState > c->LinkTime && c->Request(State::LANDROPEJUMPEND);
}

bool PST_Func_LandRopeJumpEnd(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) {
        // This state takes no stance, so only the mix that CheckBalance may have started has to
        // go.
        ClearMixAnim(c);
        return false;
    }
    if (CheckRopeGone(c)) return true;
    if (c->StateEntered) {
        c->LeanAngle = 0;
        c->SetTotalSpeed(VEC3F_NULL);
        PST_TOOLS_SetAnim(c, Anim::RopeJumpOnEnd);
        PlaySound(c, Sound::RopeLand);
        c->WantGroupDialog(TookHold);
    }
    if (CheckBalance(c, dt)) return true;
    PutPersoOnRope(c);
    if (CheckJumpOff(c, command)) return true;
    return IsStickPushed(c) ? c->Request(State::WAITROPE) : CheckAnimOver(c, Anim::RopeJumpOnEnd);
}

bool PST_Func_LandRope(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return EndStance(c);
    if (CheckRopeGone(c)) return true;
    if (c->StateEntered) {
        BeginUpright(c, Anim::RopeLand);
        PST_ToolsInitSmoothPos(c, StandingPoint(c), true);
    }
    // Balance already counts during the landing: the lean of 0 from BeginUpright becomes 0.08 to
    // one side in the first frame, unless a hit ends the state.
    if (CheckHitOnRope(c) || CheckBalance(c, dt)) return true;
    GlideOntoRope(c, PST_TOOLS_GetAnimLength(c, Anim::RopeLand));
    return CheckAnimOver(c, Anim::RopeLand);
}

bool PST_Func_AggripRope(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    constexpr f32 GripTime = 0.1f; // maximum duration of his move onto the rope, in seconds
    if (c->StateLeaving) return EndStance(c);
    if (CheckRopeGone(c)) return true;
    if (c->StateEntered) {
        BeginUpright(c, Anim::RopeCatch);
        PST_ToolsInitSmoothPos(c, StandingPoint(c), true);
    }
    if (CheckHitOnRope(c)) return true;
    // He is turned but not balanced, so he can't slip while he catches the rope or climbs up.
    OrientMoveOnRope(c);
    GlideOntoRope(c, GripTime);
    return CheckAnimOver(c, Anim::RopeCatch, State::UPAGGRIPROPE);
}

bool PST_Func_UpAggripRope(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return EndStance(c);
    if (CheckRopeGone(c)) return true;
    if (c->StateEntered) BeginUpright(c, Anim::RopeClimbUp);
    if (CheckHitOnRope(c)) return true;
    OrientMoveOnRope(c);
    return CheckAnimOver(c, Anim::RopeClimbUp);
}

// ---- On it

bool PST_Func_WaitRope(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    constexpr f32 TurnsRound = 0.8f; // he turns round when the stick is pushed back farther than this, from 0 to 1
    if (c->StateLeaving) return EndStance(c);
    if (CheckRopeGone(c)) return true;
    if (c->StateEntered) {
        BeginOnRope(c, Anim::RopeWait);
        TakeStance(c);
    }
    if (CheckBalance(c, dt)) return true;
    SpeakWhenBored(c);
    PutPersoOnRope(c);
    // The first request that succeeds ends the chain, so he is taken off the ground only if he
    // stays in this state.
    return CheckHitOnRope(c) || CheckJumpOff(c, command) ||
           CheckStickOnRope(c, State::WALKROPE, State::UTURNROPE, TurnsRound) || StayOffGround(c);
}

bool PST_Func_WalkRope(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return EndStance(c);
    if (CheckRopeGone(c)) return true;
    if (c->StateEntered) {
        BeginOnRope(c, Anim::RopeWalk);
        TakeStance(c);
    }
    // WalkOnRope must come last: it moves him the way CheckBalance has turned him, and may clear
    // the rope at an open end.
    return CheckJumpOff(c, command) || CheckHitOnRope(c) || CheckBalance(c, dt) ||
           WalkOnRope(c, dt, c->GetPlayerPP(Slot::RopeSpeed), State::WAITROPE);
}

bool PST_Func_UturnRope(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return EndStance(c);
    if (CheckRopeGone(c)) return true;
    if (c->StateEntered) {
        BeginOnRope(c, Anim::RopeUturn);
        TakeStance(c);
        // This must follow TakeStance, which sets the flag.
        c->AlignBodyAlways = false;
        // Done once, because each inverted call turns him round again. A lean of 0.3 becomes -0.3
        // before it grows, and then stays as it is until the turn ends.
        if (CheckBalance(c, dt, true)) return true;
    }
    if (CheckHitOnRope(c)) return true;
    PutPersoOnRope(c);
    // He already faces the new way, so a stick that is still held in that direction now points
    // ahead and moves him during the animation.
    return TurnOnRope(c, dt, c->GetPlayerPP(Slot::RopeSpeed), State::WAITROPE);
}

bool PST_Func_FallAggripRope(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    // When the hero slips, he pulls the rope down `JerkWeight` times as hard as usual, for `JerkTime` seconds.
    constexpr f32 JerkWeight = 2, JerkTime = 0.5f;
    constexpr f32 RecoverRate = 1.2f; // for Smooth: how fast he stops leaning
    if (c->StateLeaving) {
        // Needed here too, since a hit or a lost rope can end the state before the jerk is over.
        c->RopeWeight = 1;
        return EndStance(c);
    }
    if (CheckRopeGone(c)) return true;
    if (c->StateEntered) {
        c->RopeWeight = JerkWeight;
        BeginOnRope(c, c->LeanAngle > 0 ? Anim::RopeSlipPositive : Anim::RopeSlipNegative);
        TakeStance(c);
    }
    OrientMoveOnRope(c);
    // UpdateAnglePenche isn't called in this state, so nothing works against the recovery and he
    // can't slip again during it.
    c->LeanAngle = Smooth(c->LeanAngle, 0.0f, RecoverRate, dt);
    TiltOnRope(c, c->LeanAngle);
    PutPersoOnRope(c);
    if (CheckHitOnRope(c)) return true;
    if (const PlayAnim_Z* player = c->Agent->GetPlayer().Get(); player && player->GetCurTime(0) > JerkTime)
        c->RopeWeight = 1;
    return CheckAnimOver(c, c->CurrentAnim) || StayOffGround(c);
}

/// Nothing asks for this state: the hero leaves a rope with JUMP.
bool PST_Func_JumpRope(PlayerMove_G* c, f32 dt, PCommand_Z& command) { return false; }
