/// A lever or a button.
#pragma once

#include "Agent_Z.h"
#include "Math_Z.h"

/// What may work it.
namespace SwitchBy {
enum : u32 { Landing = 0x1 };
}

class IT_Switch : public Agent_Z {
    AGENT_Z(IT_Switch, Agent_Z);

public:
    static void ResetAll() {}
    /// Tries all of them on a line from the first player.
    static void CollisionWithPlayer(u32 action, const Vec3f& offset) {}
    void SwitchAction() {}
    // To build: the switch.
};
