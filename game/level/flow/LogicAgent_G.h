/// Connects one game to the music, the HUD and the other services, and owns its menus. Every game that PlayLevel starts
/// has an agent of one of the two subclasses. The agent also runs while the game is paused.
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
    /// True once the agent's level or menu has started. For a level, false again when its game is deactivated.
    bool IsActivated() const { return activated; }

    /// Pauses the level and opens a menu over it. In the level behind the main menu, does nothing. Always true.
    virtual bool PauseGame(MENU_TYPE menu, const MenuParams* params) { return true; }
    virtual bool StopPauseGame() { return true; }
    virtual void HideIngameDatas(bool hide) {}
    virtual void LogicAgentRemoved() {}

    /// Reacts to messages about the game, for example when it has been activated.
    virtual void ActivateGame();
    /// Lets a blocked fade continue when msg_unblock_fader arrives.
    virtual void BlockedFaderBhv();

    /// Starts the current level's music.
    static void PlayLevelMusic();
    /// Sets how fast time passes in the game: 1.5 times as fast while the cheat InAHurry is active. Movies, and
    /// cutscenes that hold the player, play at normal speed.
    static void SetPace();
    /// Removes the loading screen and frees its pictures.
    static void EndLoadingScreen();

protected:
    /// Sets how bright things glow, according to the level's material BLOOM if it has one.
    static void SetUpBloom();
    /// Whether this is the first game of the run. True only once.
    static bool TakeConsoleBoot();

    bool activated = false;

private:
    Game_ZHdl servedGame;
    Handle_Z<MenuManager_G> menuManager;
};
using LogicAgent_GHdl = Handle_Z<LogicAgent_G>;
