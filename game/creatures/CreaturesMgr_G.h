/// In every frame, calls PermanentUpdate for each creature that isn't asleep, even if it is suspended. Ten times a
/// second, it also ranks the creatures by their distance from the hero. During a pause or a cutscene it does neither.
#pragma once

#include "ObjectGame_Z.h"

class CreaturesMgr_G : public ObjectGame_Z {
public:
    void Reset() override { SortTimer = 0; }
    void Update(f32 dt) override;
    /// Sets `CloseEnemyNb` of all creatures except players and those that are hidden or inactive; the nearest gets 1.
    /// Creatures outside the camera's view rank as if they were farther away.
    void SortCreatureDist() const;

private:
    f32 SortTimer = 0; ///< seconds until the next ranking
};
