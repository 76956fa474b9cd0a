// The hero at the button of a lift. He gets ready, pushes harder when the player presses faster, and falls back when
// the player stops.
#include "MissionManager_G.h"
#include "Mission_PushLift.h"
#include "StateTools_G.h"

namespace {

constexpr s32 LastPushLow = Anim::LiftChangeGrip - 1, LastPushHigh = Anim::LiftEnd - 1;

/// Switches to one of the animations from `first` to `last`, according to `effort` (0 to 1).
void PST_TOOLS_ManagePushButtonAnimation(PlayerMove_G* c, f32 effort, s32 first, s32 last) {
    constexpr f32 Blend = 0.1f; // seconds
    PST_TOOLS_SwitchAnimSmooth(c, first + TruncToS32(effort * f32(last - first)), Blend);
}

/// Makes the hero change from the low grip to the high one. Call it in every frame of the change, which is complete
/// when `TimeInState` has passed `StartDuration`.
void ChangeGrip(PlayerMove_G* c) {
    if (c->CurrentAnim == LastPushLow) {
        PST_TOOLS_SetAnim(c, Anim::LiftChangeGrip);
        c->StartDuration = c->TimeInState + PST_GETANIMDURATION(c, Anim::LiftChangeGrip);
    } else if (c->CurrentAnim == Anim::LiftChangeGrip && c->TimeInState > c->StartDuration) {
        PST_TOOLS_SetAnim(c, Anim::LiftPushHigh);
    }
}

bool StandUntilDone(PlayerMove_G* c, f32 dt, State next) {
    if (CheckTimeUp(c, next)) return true;
    PST_TOOLS_ResetHSpeed(c, dt);
    return false;
}

} // namespace

bool PST_Func_PushLiftStart(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return false;
    if (c->StateEntered) {
        StartTimedAnim(c, Anim::LiftStart);
        c->UnHideMesh(Name_Z("Object"));
    }
    return StandUntilDone(c, dt, State::PUSHLIFTCURRENT);
}

bool PST_Func_PushLiftCurrent(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    const Mission_PushLift* lift = Missions().GetActive<Mission_PushLift>();
    if (!lift) return false;
    if (c->StateLeaving) {
        c->EventFlags |= CreatureEvent::Alert;
        return false;
    }
    if (c->StateEntered) {
        PST_TOOLS_SetAnim(c, Anim::LiftPushLow);
        c->StartDuration = 0;
    }
    if (lift->GetPhasesPassed() > 0 && lift->HasLetGo()) return c->Request(State::PUSHLIFTEND);

    if (lift->GetPhasesPassed() == 0)
        PST_TOOLS_ManagePushButtonAnimation(c, lift->GetRate(), Anim::LiftPushLow, LastPushLow);
    else if (lift->GetPhasesPassed() == 1)
        ChangeGrip(c);
    else
        PST_TOOLS_ManagePushButtonAnimation(c, lift->GetRate(), Anim::LiftPushHigh, LastPushHigh);
    PST_TOOLS_ResetHSpeed(c, dt);
    return false;
}

bool PST_Func_PushLiftEnd(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) {
        c->EventFlags |= CreatureEvent::Alert;
        return false;
    }
    if (c->StateEntered) StartTimedAnim(c, Anim::LiftEnd);
    return StandUntilDone(c, dt, State::PUSHLIFTSTART);
}
