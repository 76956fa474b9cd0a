/// Gives every creature of a level its turn in each frame, also those that are held still, and ten times a second ranks
/// them by their distance from the hero. During a cutscene it does neither.
#pragma once

#include "ObjectGame_Z.h"

class CreaturesMgr_G : public ObjectGame_Z {
public:
    void Reset() override { SortTimer = 0; }
    void Update(f32 dt) override;
    /// Writes `CloseEnemyNb` of all that are in play, from 1 on; who is out of the picture comes late.
    void SortCreatureDist() const;

private:
    f32 SortTimer = 0; ///< seconds until the next ranking
};
