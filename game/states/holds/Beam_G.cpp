// The hero's states on a beam. A beam is like a rope, but he can't lose his balance on it. Most hits do nothing while
// he is landing on it.
#include "LinkMoves_G.h"
#include "RopeSteps_G.h"
#include "StateTools_G.h"

namespace {

void TakeBeamStance(PlayerMove_G* c) { c->AlignBodyOnGround = c->AlignBodyAlways = true; }

/// Cleans up in the last call of a state. Always false, so that the state can return it.
bool EndBeamStance(PlayerMove_G* c) {
    c->AlignBodyOnGround = c->AlignBodyAlways = false;
    c->SetSupportNode({});
    return false;
}

void Begin(PlayerMove_G* c, s32 anim) {
    BeginOnRope(c, anim);
    TakeBeamStance(c);
}

/// Tilts the hero with the beam's slope, but never to a side.
void PST_Tools_PenchePersoOnBeamRun(PlayerMove_G* c) { TiltOnRope(c, 0); }

void Stand(PlayerMove_G* c) {
    OrientMoveOnRope(c);
    PutPersoOnRope(c);
    PST_Tools_PenchePersoOnBeamRun(c);
}

bool CheckJumpOffBeam(PlayerMove_G* c, const PCommand_Z& command) {
    if (!command.Buttons[Button::Jump].JustPressed) return false;
    c->EnableFlag(MoverFlag::HitsWorld);
    return LeaveRope(c, State::JUMP);
}

} // namespace

// ---- Getting on

bool PST_Func_LandBeamRunJump(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return EndBeamStance(c);
    if (CheckRopeGone(c)) return true;
    if (c->StateEntered) {
        BeginLeap(c, Anim::BeamJumpOn);
        TakeBeamStance(c);
    }
    OrientMoveOnRope(c);
    PST_Tools_PenchePersoOnBeamRun(c);
    PST_TOOLS_UpdateTimeForLink(c, StandingPoint(c));
    return c->TimeInState > c->LinkTime && c->Request(State::LANDBEAMRUNJUMPEND);
}

bool PST_Func_LandBeamRunJumpEnd(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return EndBeamStance(c);
    if (CheckRopeGone(c)) return true;
    if (c->StateEntered) Begin(c, Anim::BeamJumpOnEnd);
    Stand(c);
    if (CheckJumpOffBeam(c, command)) return true;
    if (IsStickPushed(c)) return c->Request(State::WAITBEAMRUN);
    StayOffGround(c);
    return HasAnimEnded(c, Anim::BeamJumpOnEnd) && c->Request(State::WAITBEAMRUN);
}

bool PST_Func_LandBeamRun(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    constexpr f32 Impatient = 0.9f; // the run force above which he cuts his landing short
    if (c->StateLeaving) {
        c->WantGroupDialog(TookHold);
        return EndBeamStance(c);
    }
    if (CheckRopeGone(c)) return true;
    if (c->StateEntered) {
        PST_ToolsInitSmoothPos(c, StandingPoint(c), true);
        Begin(c, Anim::BeamLand);
        c->LeanAngle = 0;
    }
    c->LinkTarget = StandingPoint(c);
    OrientMoveOnRope(c);
    PST_Tools_SmoothPos(c, PST_TOOLS_GetAnimLength(c, Anim::BeamLand));
    PST_Tools_PenchePersoOnBeamRun(c);
    if (HasArrived(c)) {
        if (c->RunForce.GetNorm() > Impatient) return c->Request(State::WAITBEAMRUN);
        if (CheckJumpOffBeam(c, command)) return true;
    }
    return HasAnimEnded(c, Anim::BeamLand) ? c->Request(State::WAITBEAMRUN) : StayOffGround(c);
}

// ---- On it

bool PST_Func_WaitBeamRun(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    constexpr f32 TurnsRound = 0.5f; // he turns round when the stick is pushed back farther than this, from 0 to 1
    if (c->StateLeaving) return EndBeamStance(c);
    if (CheckRopeGone(c)) return true;
    if (c->StateEntered) Begin(c, Anim::BeamWait);
    SpeakWhenBored(c);
    if (CheckHitOnRope(c)) return true;
    Stand(c);
    return CheckJumpOffBeam(c, command) || CheckStickOnRope(c, State::WALKBEAMRUN, State::UTURNBEAMRUN, TurnsRound) ||
           StayOffGround(c);
}

bool PST_Func_WalkBeamRun(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return EndBeamStance(c);
    if (CheckRopeGone(c)) return true;
    if (c->StateEntered) Begin(c, Anim::BeamRun);
    if (CheckHitOnRope(c) || CheckJumpOffBeam(c, command)) return true;
    OrientMoveOnRope(c);
    PST_Tools_PenchePersoOnBeamRun(c);
    return WalkOnRope(c, dt, c->GetPlayerPP(Slot::BeamSpeed), State::WAITBEAMRUN);
}

bool PST_Func_UTurnBeamRun(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return EndBeamStance(c);
    if (CheckRopeGone(c)) return true;
    if (c->StateEntered) {
        Begin(c, Anim::BeamUturn);
        OrientMoveOnRope(c, true);
    }
    if (CheckHitOnRope(c)) return true;
    PutPersoOnRope(c);
    PST_Tools_PenchePersoOnBeamRun(c);
    return TurnOnRope(c, dt, c->GetPlayerPP(Slot::BeamSpeed), State::WAITBEAMRUN);
}

/// Nothing asks for this state: the hero leaves a beam with JUMP.
bool PST_Func_JumpBeamRun(PlayerMove_G* c, f32 dt, PCommand_Z& command) { return false; }
