/// Shows the collectables among its volume's children. It is won when the hero collects something and all of them are
/// hidden again, for whatever reason.
#pragma once

#include "MissionTemplate_G.h"

class Mission_CollectTrigger : public MissionTemplate_G {
public:
    /// Leaves the hero and the camera as they are.
    void SetUpMission(bool restart) override;
    /// The reset may have brought collectables back.
    void GameReseted() override { ShowCountAgain(); }
    /// A new character has a new HUD.
    void RegisterPlayer(Player_G&) override { ShowCountAgain(); }
    void CollectedObject(IT_COLLECT_G& item, Player_G* player) override;

private:
    s32 CountTaken() const;
    /// With `taken`, a copy of the counter's icon flies from there to the counter.
    void ShowCount(const Node_Z* taken) const;
    void ShowCountAgain() const {
        if (Started) ShowCount(nullptr);
    }

    s32 total = 0;
};
