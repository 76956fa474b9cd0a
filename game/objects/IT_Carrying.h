/// Something to carry.
#pragma once

#include "NumberTypes.h"

class ObjectThrow_Z;

class IT_Carrying {
public:
    static void ResetAll() {}
    /// Null when that mover carries none.
    static IT_Carrying* CarriedBy(const ObjectThrow_Z& mover) { return nullptr; }
    void StopCarryObject(bool thrown, bool hide, f32 unused) {}
    // To build: the carryable.
};
