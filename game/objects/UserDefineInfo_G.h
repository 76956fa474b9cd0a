/// What the texts of a thing say about breaking and carrying it. IT_Break::GetActionFlags reads the part about
/// breaking, and IT_Carrying the part about carrying.
#pragma once

#include "NumberTypes.h"

/// What can break it.
namespace BreakBy {
enum : u32 {
    Stomp = 0x1, ///< no creature uses this attack or the next two
    Spin = 0x2,
    Dash = 0x4,
    Landing = 0x8,
    Stone = 0x10,
    Stick = 0x20,
    Bomb = 0x40,
    ReportedHit = 0x80, ///< a hit by a thrown thing, which is reported to the missions
    Charge = 0x100,
    Swing = 0x200, ///< the start of a blow
    Fist = 0x400,
    NeedsFreeLine = 0x800, ///< not an attack: nothing may be between it and the attacker
};
}

/// How it is carried.
namespace CarryKind {
enum : u32 {
    Walk = 0x1,
    Cover = 0x2,
    Glider = 0x4,
    Stick = 0x8,
    Chili = 0x10,
    Light = 0x20,
    Stolen = 0x40,
    Small = 0x80,
    Shield = 0x100,
    AnyDirection = 0x200, ///< creatures pick it up without turning it
};
}

struct UserDefineInfo_G {
    u32 actions = 0; ///< what can break it: bits of BreakBy
    u32 options = 0; ///< how it is carried: bits of CarryKind
    bool needsActivation = false;
    bool hidden = false;
    f32 radiusFactor = 1; ///< multiplies the radius of its action sphere
    bool needsSave = false;
    f32 blastRadius = 0; ///< how far the explosion of a CarryKind::Chili reaches
    s32 textId = -1;
};
