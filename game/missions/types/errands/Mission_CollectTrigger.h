/// The hero takes the collectables that are children of the mission's volume. They appear when the mission starts.
/// Whenever something is collected, the mission checks whether any of them is still visible. If none is, the mission is
/// won.
#pragma once

#include "MissionTemplate_G.h"

class Mission_CollectTrigger : public MissionTemplate_G {
public:
    /// Shows the collectables. Doesn't call the base's function, so the hero and the camera stay where they are.
    void SetUpMission(bool restart) override;
    /// The reset may have brought collectables back.
    void GameReseted() override { ShowCountAgain(); }
    /// A new character has a new HUD.
    void RegisterPlayer(Player_G&) override { ShowCountAgain(); }
    void CollectedObject(IT_COLLECT_G& item, Player_G* player) override;

private:
    s32 CountTaken() const;
    /// Updates the counter. If `taken` isn't null, a copy of the counter's icon flies from that node to the counter.
    void ShowCount(const Node_Z* taken) const;
    void ShowCountAgain() const {
        if (Started) ShowCount(nullptr);
    }

    s32 total = 0;
};
