// The state machine.
#include "Carry_G.h"
#include "CreaturesMove_G.h"
#include "Creatures_G.h"
#include "StateTable_G.h"

// INIT differs from the invalid RunningState, so the first ManageStates enters it. A time of -1
// marks a state that hasn't run yet; CountStateTimes leaves negative times alone.
CreatureMachine::CreatureMachine()
    : CurrentState(State::INIT), RunningState(State::INVALIDSTATE), PreviousState(State::INVALIDSTATE) {
    static_assert(NbStates <= MaxStates);
    timeSinceState.fill(-1);
}

// Asking for the state that is already running must start it again: with RunningState invalid,
// ManageStates sees a difference and enters it anew.
bool CreaturesMove_G::Request(State state) {
    if (state == RunningState) RunningState = State::INVALIDSTATE;
    SetCurrentState(state);
    return true;
}

void CreaturesMove_G::SetExtCurrentState(State state) {
    if (!IsInState(SP_NOEXTREQUEST)) SetCurrentState(state);
}

void CreaturesMove_G::ForceCurrentState(State state) {
    ThrowLoad(this);
    StateLeaving = false;
    PreviousState = State::INVALIDSTATE;
    if (RunningState == State::INVALIDSTATE) RunningState = CurrentState; // end a state that was to start again
    Request(state);
}

bool CreaturesMove_G::IsInState(u32 properties) const {
    return (GetStateInfos(CurrentState).properties & properties) != 0;
}

// Depends on the order of the State enum: a state inserted between these two counts as being on
// the ball.
bool CreaturesMove_G::IsOnBall() const { return CurrentState >= State::LANDBALL && CurrentState <= State::BALLWALKING; }

bool CreaturesMove_G::IsWallClimbing() const {
    return CurrentState >= State::WALLCLIMBWAIT && CurrentState <= State::WALLCLIMBLAND;
}

void CreaturesMove_G::CountStateTimes(f32 dt) {
    for (f32& time : timeSinceState) time += time >= 0 ? dt : 0;
    if (IsValidState(CurrentState)) timeSinceState[u32(CurrentState)] = 0;
}

static State Valid(State state) { return IsValidState(state) ? state : State::INVALIDSTATE; }

// If A runs and B is requested, one pass runs A with StateLeaving, then B with StateEntered. If B
// requests C, the next pass does the same for B and C. The loop ends when a state asks for no
// change.
void CreaturesMove_G::ManageStates(f32 dt, PCommand_Z& command) {
    constexpr s32 MaxChanges = 9; // the most state changes in one frame; any further ones wait for the next frame
    static constinit u32 nbStays = 0;
    for (s32 pass = 0; pass < MaxChanges; ++pass) {
        CurrentState = Valid(CurrentState);
        StateEntered = false;
        if (RunningState != CurrentState) {
            // The state that ends may still ask for another one.
            const State left = Valid(RunningState);
            StateLeaving = true;
            RunState(left, dt, command);
            StateEntered = true;
            TimeInState = 0;
            // The counter is shared by all creatures, so two stays get different numbers even in
            // the same state.
            StayNumber = ++nbStays;
            PreviousState = left;
            RunningState = CurrentState = Valid(CurrentState);
        }
        StateLeaving = false;
        RunState(CurrentState, dt, command);
        if (CurrentState == RunningState) break;
    }
    TimeInState += dt;
}

// A state without a function falls back to WAIT, but not while leaving, since that would replace
// the state about to be entered.
void CreaturesMove_G::RunState(State state, f32 dt, PCommand_Z& command) {
    if (StateFunc* function = GetStateInfos(state).function)
        function(this, dt, command);
    else if (!StateLeaving)
        Request(State::WAIT);
}

// ---- Cutscenes

void CreaturesMove_G::StartMissionInteractiveState() {
    if (UpdateFastPtrs()) SetCurrentState(State::INIT);
}

void CreaturesMove_G::StartMissionNonInteractiveState() {
    if (!UpdateFastPtrs()) return;
    if (!IsOnBall() && !IsInState(SP_ROPE)) {
        DropLoad(this);
        if (CurrentState != State::DEATHEND) Request(State::WAITRTC);
    }
    Node->UnHide(false);
}
