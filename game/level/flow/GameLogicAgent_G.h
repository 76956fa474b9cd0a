/// Runs a level while it is played: starts everything in it when its game is activated, and pauses it for menus.
#pragma once

#include "LogicAgent_G.h"

class GameLogicAgent_G : public LogicAgent_G {
    AGENT_Z(GameLogicAgent_G, LogicAgent_G, {&GameLogicAgent_G::StopPauseGameBhv, OnDemand},
            &GameLogicAgent_G::GameReseted);

public:
    void Init() override;

    bool PauseGame(MENU_TYPE menu, const MenuParams* params) override;
    bool StopPauseGame() override;
    void HideIngameDatas(bool hide) override;
    void LogicAgentRemoved() override;
    /// The companion; null when there is none.
    const Agent_ZHdl& GetMavironAgentHdl() const { return companion; }

    void ActivateGame() override;
    /// When msg_to_menu arrives, ends the pause and leaves the level for the main menu.
    virtual void StopPauseGameBhv();
    virtual void GameReseted();

private:
    void Activated();
    template <class Act>
    void ForEachPlayer(Act act) const;

    bool playersToActivate = true;
    Agent_ZHdl companion;
};
