/// Shows the collectables among its volume's sons, and is won when all of them are hidden again, for whatever reason.
#pragma once

#include "MissionTemplate_G.h"

class Mission_CollectTrigger : public MissionTemplate_G {
public:
    /// The hero and the camera stay as they are.
    void SetUpMission(bool restart) override;
    void CollectedObject(IT_COLLECT_G& item, Player_G* player) override;

private:
    /// With `taken`, a copy of the counter's icon flies from there to the counter.
    void ShowCount(s32 collected, const Node_Z* taken) const;

    s32 total = 0;
};
