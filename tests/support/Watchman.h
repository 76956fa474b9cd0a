/// Looks on in every LevelPlay, and knows what must always hold while the hero is free to move. What doesn't hold for
/// longer than anybody would put up with fails the test, once for each rule.
#pragma once

#include "Math_Z.h"
#include "Play.h"
#include <vector>

class Watchman : public Play::Watcher {
public:
    void AfterFrame() override;

private:
    /// What is wrong in this frame; empty when nothing is.
    using Look = std::string (Watchman::*)();
    struct Rule {
        Look look;
        f32 patience; ///< seconds
    };
    static const Rule Rules[];

    std::string FindPageThatLies();
    std::string FindLineThatWaits();
    std::string FindDeathWithoutEnd();
    std::string FindCameraElsewhere();
    std::string FindHeroWhoHangs();

    std::vector<s32> framesBroken;
    s32 lives = 0, deathsInVain = 0;
    Vec3f lastDeath = VEC3F_NULL;
    Vec3f lastMoved = VEC3F_NULL;
    s32 framesInVain = 0; ///< for which the stick has been pushed since
};
