/// Platforms that move in step: each plays its animation 0 in time with the game's platform clock. A platform that was
/// suspended is in step again as soon as it resumes. All such platforms in a level need animations of the same length.
#pragma once

#include "AnimatedAgent_Z.h"

class PLTF02_GROUP : public AnimatedAgent_Z {
    AGENT_Z(PLTF02_GROUP, AnimatedAgent_Z);

public:
    /// The length of animation 0 in seconds, taken from the first platform of the level; below 0 until there is one.
    static inline constinit f32 animDefaultDuration = -1;

    void RegisterWithGame(const Game_ZHdl& newGame) override;
    void Suspend() override;
    void Restore() override;

private:
    void SetSynchroAnim();

    bool outOfStep = true;
};
