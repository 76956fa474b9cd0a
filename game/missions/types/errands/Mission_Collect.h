/// The hero takes all collectables that are attached to the volume. What he took before the mission started counts,
/// too.
#pragma once

#include "MissionTemplate_G.h"

class PageCollect;

class Mission_Collect : public MissionTemplate_G {
public:
    /// Counts the collectables. Doesn't call the base's function, so the hero and the camera stay where they are.
    void SetUpMission(bool restart) override;
    /// Wins at once if everything has already been taken.
    void MissionStarted() override;
    MENU_TYPE GetMissionSuccessMenu() const override { return MENU_TYPE::CollectEnd; }
    bool MissionRemovedAfterSuccess() const override { return false; }

    /// Counts again, because the reset may have brought collectables back.
    void GameReseted() override {
        GetNbCollected(nullptr);
        ShowCountAnew();
    }
    void RegisterPlayer(Player_G&) override { ShowCountAnew(); }
    void CollectedObject(IT_COLLECT_G& item, Player_G* player) override;

protected:
    /// Null while there is no hero.
    virtual PageCollect* GetCollectPage() const;
    virtual void SayPlayerDialog(PlayerMove_G& hero) const;

private:
    /// Counts what has been taken. True when `taken` belongs to this mission.
    bool GetNbCollected(const Node_Z* taken);
    void UpdateInterface(const Node_Z* taken) const;
    void WinIfAllAreTaken();
    /// Updates the counter, unless the mission has been won: then the counter belongs to the next mission of this type.
    void ShowCountAnew() const {
        if (!Won) UpdateInterface(nullptr);
    }

    s32 total = 0, collected = 0;
};
