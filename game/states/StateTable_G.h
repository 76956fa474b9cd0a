/// The table of all states: their names, the properties that other code asks for, and the functions that run them.
#pragma once

#include "States_G.h"

class CreaturesMove_G;
class PlayerMove_G;
struct PCommand_Z;

/// Runs a state. It is called once per frame, and once more with `StateLeaving` set when the state ends. By convention,
/// it answers true when it has asked for another state; no caller uses the answer.
using StateFunc = bool(CreaturesMove_G* creature, f32 dt, PCommand_Z& command);
/// Runs a state that only the hero can be in. Any other creature that is sent there goes back to WAIT.
using HeroFunc = bool(PlayerMove_G* hero, f32 dt, PCommand_Z& command);

/// A row of the table. It has only one of the two functions.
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
/// The row of a state. A number that isn't a state gets the row of INVALIDSTATE.
const StateInfos& GetStateInfos(State state);
/// Finds a state by its exact name; -1 when there is none. Meant for scripts, but no command uses it yet.
s32 PST_TOOL_GetStateIdFromName(const char* name);
