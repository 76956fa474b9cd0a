// On a spot: a small place that the hero hops onto, and leaves by a jump.
#include "AirSteps_G.h"
#include "LinkMoves_G.h"
#include "MissionVolumeAgent_G.h"
#include "PlayerMove_G.h"
#include "PointJump_G.h"
#include "StateTools_G.h"

namespace {

// Brings the hero onto a spot in one of two ways and keeps him there until he jumps off.
// LANDPOINTJUMPJUMP makes him leap and hands over to LANDPOINTJUMPJUMPEND, while LANDPOINTJUMP
// eases him across during a single landing animation; both ways end in WAITPOINTJUMP. The states
// share `CurrentPointJump`, which has to be set before the first of them starts. Except in its
// leaving call, each state checks it before use, and the hero falls once the spot is gone.
bool LeaveSpot(PlayerMove_G* c, State next) {
    if (c->CurrentPointJump) c->NoteLeaving(c->CurrentPointJump->node);
    c->CurrentPointJump = nullptr;
    return c->Request(next);
}

bool CheckSpotGone(PlayerMove_G* c) {
    return (!c->CurrentPointJump || !c->CurrentPointJump->node.IsValid()) && LeaveSpot(c, State::FALL);
}

bool WantsToJump(const PlayerMove_G* c, const PCommand_Z& command) {
    // A press in a state's first frame doesn't count, so the press that led into the state can't
    // also end it at once.
    return !c->StateEntered && command.Buttons[Button::Jump].JustPressed;
}

/// Lets the hero pass through the thing that has the spot on it.
void PassThroughPerch(PlayerMove_G* c) {
    if (c->GroundNode.IsValid()) c->SetSupportNode(c->GroundNode);
}

/// Cleans up in the last call of a state. Always false, so that the state can return it.
bool EndSupport(PlayerMove_G* c) {
    c->SetSupportNode({});
    return false;
}

} // namespace

bool PST_Func_LandPointJumpJump(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    // Comes before CheckSpotGone, which could otherwise ask for FALL while the next state is
    // already taking over.
    if (c->StateLeaving) return EndSupport(c);
    if (CheckSpotGone(c)) return true;
    // Read again in every frame, so that the leap follows a spot that moves.
    const Vec3f spot = c->CurrentPointJump->GetPos();
    if (c->StateEntered) BeginLeapTo(c, spot, Anim::SpotJump);
    PassThroughPerch(c);
    PST_TOOLS_UpdateTimeForLink(c, spot);
    return c->TimeInState > c->LinkTime && c->Request(State::LANDPOINTJUMPJUMPEND);
}

bool PST_Func_LandPointJumpJumpEnd(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return false;
    if (CheckSpotGone(c)) return true;
    if (c->StateEntered) {
        c->SetTotalSpeed(VEC3F_NULL);
        PST_TOOLS_SetAnim(c, Anim::SpotJumpEnd);
        c->CurrentPointJump->PlayerJustLanded();
        c->WantGroupDialog(TookHold);
        SoundLanding(c);
    }
    c->SetMyFuturePos(c->CurrentPointJump->GetPos());
    MissionVolumeAgent_G::CheckPlayerPointJump(c->GetPlayer());
    if (WantsToJump(c, command)) return LeaveSpot(c, State::JUMP);
    return HasAnimEnded(c, Anim::SpotJumpEnd) && c->Request(State::WAITPOINTJUMP);
}

bool PST_Func_LandPointJump(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return EndSupport(c);
    if (CheckSpotGone(c)) return true;
    const Vec3f spot = c->CurrentPointJump->GetPos();
    if (c->StateEntered) {
        InitAirborneState(c);
        PST_TOOLS_SetAnim(c, Anim::SpotLand);
        PST_ToolsInitSmoothPos(c, spot, true);
    }
    PassThroughPerch(c);
    PST_Tools_SmoothPos(c, PST_TOOLS_GetAnimLength(c, Anim::SpotLand));
    // Once he has arrived, a jump can cut the rest of the landing animation short.
    if (HasArrived(c) && WantsToJump(c, command)) return LeaveSpot(c, State::JUMP);
    if (!HasAnimEnded(c, Anim::SpotLand)) return false;

    // The easing is over here, so this puts him exactly where the spot is in this frame.
    c->SetMyFuturePos(spot);
    MissionVolumeAgent_G::CheckPlayerPointJump(c->GetPlayer());
    c->CurrentPointJump->PlayerJustLanded();
    return c->Request(State::WAITPOINTJUMP);
}

bool PST_Func_WaitPointJump(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) {
        c->HideSignsOn({});
        // After a jump or a fall, LeaveSpot has already cleared this. Clearing it here covers a
        // change of state that didn't go through LeaveSpot.
        c->CurrentPointJump = nullptr;
        return EndSupport(c);
    }
    if (CheckSpotGone(c)) return true;
    if (c->StateEntered) {
        PST_TOOLS_InitNormalState(c);
        PST_TOOLS_SetAnim(c, Anim::SpotWait);
        c->SetTotalSpeed(VEC3F_NULL);
        c->HideSignsOn(c->CurrentPointJump->node);
    }
    SpeakWhenBored(c);
    c->SetMyFuturePos(c->CurrentPointJump->GetPos());
    PassThroughPerch(c);
    if (!WantsToJump(c, command)) return false;
    // Has to come before LeaveSpot, which clears the pointer.
    c->CurrentPointJump->PlayerJustJump();
    return LeaveSpot(c, State::JUMP);
}

/// Nothing asks for this state: the hero leaves a spot with JUMP.
bool PST_Func_JumpPointJump(PlayerMove_G* c, f32 dt, PCommand_Z& command) { return false; }
