/// Something to carry.
#pragma once

#include "NumberTypes.h"

class ObjectThrow_Z;

namespace CarryKind {
enum : u32 { Cover = 0x2, Glider = 0x4, Stick = 0x8, Chili = 0x10, Small = 0x80 };
}

class IT_Carrying {
public:
    static void ResetAll() {}
    /// Null when that mover carries none.
    static IT_Carrying* CarriedBy(const ObjectThrow_Z& mover) { return nullptr; }
    void StopCarryObject(bool thrown, bool hide, f32 unused = -1) {}
    bool IsOfKind(u32 kinds) const { return false; }
    // To build: the carryable.
};
