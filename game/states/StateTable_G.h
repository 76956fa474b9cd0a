/// The one table of all states: what each is called, what others may ask about it, and the function that runs it.
#pragma once

#include "States_G.h"

class CreaturesMove_G;
class PlayerMove_G;
struct PCommand_Z;

/// Called once per frame, and once more with `StateLeaving` set when the state ends. True: it asked for another state.
using StateFunc = bool(CreaturesMove_G* creature, f32 dt, PCommand_Z& command);
/// The same for a state that only players know. Any other creature that is sent there goes back to WAIT.
using HeroFunc = bool(PlayerMove_G* hero, f32 dt, PCommand_Z& command);

/// A row has one of the two functions.
struct StateInfos {
    constexpr StateInfos(State state, const char* name, u32 properties, StateFunc* function)
        : state(state), name(name), properties(properties), function(function) {}
    constexpr StateInfos(State state, const char* name, u32 properties, HeroFunc* function)
        : state(state), name(name), properties(properties), heroFunction(function) {}

    State state;
    const char* name;
    u32 properties; ///< StateProperty
    StateFunc* function = nullptr;
    HeroFunc* heroFunction = nullptr;
};

constexpr bool IsValidState(State state) { return s32(state) >= 0 && s32(state) < NbStates; }
/// That of INVALIDSTATE for a number that is no state.
const StateInfos& GetStateInfos(State state);
/// By its exact name, for a script that puts somebody into a state; none does today. -1 when there is none.
s32 PST_TOOL_GetStateIdFromName(const char* name);
