/// Binds one game to the services around it, and owns its menus. Every game that PlayLevel starts has one, of one of
/// the two subclasses; it runs while the game is paused, too.
#pragma once

#include "Agent_Z.h"
#include "Menus_G.h"

class MenuManager_G;

class LogicAgent_G : public Agent_Z {
    AGENT_Z(LogicAgent_G, Agent_Z, &LogicAgent_G::ActivateGame, {&LogicAgent_G::BlockedFaderBhv, OnDemand});

public:
    LogicAgent_G() { EnableFlag(AgentFlag::AlwaysRuns); }
    void Init() override;
    bool MarkHandles() override;

    void SetGame(const Game_ZHdl& game);
    const Game_ZHdl& GetServedGame() const { return servedGame; }
    MenuManager_G* GetMenuManager() const;
    /// From the start of its level or menu until the game is deactivated.
    bool IsActivated() const { return activated; }

    /// Holds the game and opens a menu over it.
    virtual bool PauseGame(MENU_TYPE menu, const MenuParams* params) { return true; }
    virtual bool StopPauseGame() { return true; }
    virtual void HideIngameDatas(bool hide) {}
    virtual void LogicAgentRemoved() {}

    /// Hears that the game was activated or deactivated.
    virtual void ActivateGame();
    /// Waits for the word to let a blocked fade go on.
    virtual void BlockedFaderBhv();

    /// The current level's tune.
    static void PlayLevelMusic();
    /// How fast time passes in play: faster for a player in a hurry. Cutscenes and movies take their own time.
    static void SetPace();
    /// Its pictures are freed.
    static void EndLoadingScreen();

protected:
    /// How bright things glow: as the level's material BLOOM says, if it has one.
    static void SetUpBloom();
    /// True once in a run: for the first game.
    static bool TakeConsoleBoot();

    bool activated = false;

private:
    Game_ZHdl servedGame;
    Handle_Z<MenuManager_G> menuManager;
};
using LogicAgent_GHdl = Handle_Z<LogicAgent_G>;
