/// Something to carry.
#pragma once

#include "Agent_Z.h"
#include "UserDefineInfo_G.h"

class ObjectThrow_Z;

class IT_Carrying : public Agent_Z {
    AGENT_Z(IT_Carrying, Agent_Z);

public:
    static void ResetAll() {}
    /// Null when that mover carries none.
    static IT_Carrying* CarriedBy(const ObjectThrow_Z& mover) { return nullptr; }
    void StopCarryObject(bool thrown, bool hide, f32 unused = -1) {}
    bool IsOfKind(u32 kinds) const { return false; }
    // To build: the carryable.
};
