/// Platforms that move in step: each plays its animation 0 by the game's platform clock, however long it has been held
/// still out of sight.
#pragma once

#include "AnimatedAgent_Z.h"

class PLTF02_GROUP : public AnimatedAgent_Z {
    AGENT_Z(PLTF02_GROUP, AnimatedAgent_Z);

public:
    /// Seconds of the round that they all share, as the first of them has it; below 0 until there is one.
    static inline constinit f32 animDefaultDuration = -1;

    void RegisterWithGame(const Game_ZHdl& newGame) override;
    void Suspend() override;
    void Restore() override;

private:
    void SetSynchroAnim();

    bool outOfStep = true;
};
