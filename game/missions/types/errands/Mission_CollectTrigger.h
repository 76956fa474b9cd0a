/// Shows the collectables among its volume's sons, and is won when they are all hidden again, by whatever means.
#pragma once

#include "MissionTemplate_G.h"

class Mission_CollectTrigger : public MissionTemplate_G {
public:
    /// The hero and the camera stay as they are.
    void SetUpMission(bool restart) override;
    void CollectedObject(IT_COLLECT_G& item, Player_G* player) override;

private:
    /// With what was taken, a copy of the counter's icon flies from there.
    void ShowCount(s32 collected, const Node_Z* taken) const;

    s32 total = 0;
};
