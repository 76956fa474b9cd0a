/// Runs the level behind the main menu: opens the menu, and starts the level that is chosen there.
#pragma once

#include "LogicAgent_G.h"

class MenuLogicAgent_G : public LogicAgent_G {
    AGENT_Z(MenuLogicAgent_G, LogicAgent_G, &MenuLogicAgent_G::ReallyStartMenu);

public:
    void Init() override;
    /// Closes the menus, fades out and starts the level with that index. The menus never pass a negative one.
    void LaunchGame(s32 level);
    /// Closes the menus and ends their music.
    void LeaveMenus();

    void ActivateGame() override;
    virtual void ReallyStartMenu();
};
