/// The one table of all states: what each is called, what others may ask about it, and the function that runs it.
#pragma once

#include "States_G.h"

class CreaturesMove_G;
struct PCommand_Z;

/// Called once per frame, and once more with `StateLeaving` set when the state ends. True: it asked for another state.
using StateFunc = bool(CreaturesMove_G* creature, f32 dt, PCommand_Z& command);

struct StateInfos {
    State state;
    const char* name;
    u32 properties;                ///< StateProperty
    StateFunc* function = nullptr; ///< without one, who enters the state stands still in it
};

constexpr bool IsValidState(State state) { return s32(state) >= 0 && s32(state) < NbStates; }
/// That of INVALIDSTATE for a number that is no state.
const StateInfos& GetStateInfos(State state);
/// By its exact name; -1 when there is none.
s32 PST_TOOL_GetStateIdFromName(const char* name);
