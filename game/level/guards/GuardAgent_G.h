/// A human who walks his round and watches for the hero.
#pragma once

#include "AnimatedAgent_Z.h"

class GuardAgent_G : public AnimatedAgent_Z {
    AGENT_Z(GuardAgent_G, AnimatedAgent_Z);

public:
    /// The hand of any figure, in the world; false, and both as they were, when it has none.
    static bool GetLinkPosAndRot(Vec3f& position, Quat& rotation, const Node_ZHdl& figure);
    /// Who is caught by such a one gets no time to flee.
    bool Kills() const;
    void CatchRunner() {}
    // To build: his round, his eyes and his grip.
};
