/// Looks in every frame of a LevelPlay for faults that a player would notice, such as a camera that has lost the hero.
/// A fault that lasts longer than its rule allows fails the test.
#pragma once

#include "Math_Z.h"
#include "Play.h"
#include <vector>

class Watchman : public Play::Watcher {
public:
    void AfterFrame() override;

private:
    /// Describes what is wrong in this frame; empty when nothing is.
    using Look = std::string (Watchman::*)();
    struct Rule {
        Look look;
        f32 patience; ///< for how many seconds the fault may last
    };
    static const Rule Rules[];

    std::string FindWrongPage();
    std::string FindLineThatWaits();
    std::string FindDeathWithoutEnd();
    std::string FindCameraElsewhere();
    std::string FindStuckHero();

    std::vector<s32> framesBroken;
    s32 lives = 0, deathsInVain = 0;
    Vec3f lastDeath = VEC3F_NULL;
    Vec3f lastMoved = VEC3F_NULL;
    s32 framesInVain = 0; ///< with the stick pushed, since he last moved
};
