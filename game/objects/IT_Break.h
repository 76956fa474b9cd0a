/// Something to break.
#pragma once

#include "InstanceList.h"
#include "Segment_Z.h"

class CreaturesMove_G;
struct LevelBits_G;

/// What may break it.
namespace BreakBy {
enum : u32 { Landing = 0x8, Swing = 0x200, Fist = 0x400 };
}

class IT_Break {
public:
    static void ResetAll() {}
    static void SetBreakFromSave(const LevelBits_G& broken) {}

    static inline constinit InstanceList<IT_Break> instances;
    /// Tries all of them on a line from the first player.
    static void CollisionWithPlayer(u32 blow, const Vec3f& offset) {}
    /// True when it has broken.
    bool TestBreak(u32 blow, const Segment_Z& line, CreaturesMove_G* by) { return false; }
    // To build: the breakable.
};
