/// Runs the level that stands behind the main menu: opens the menu, and leaves for the level chosen there.
#pragma once

#include "LogicAgent_G.h"

class MenuLogicAgent_G : public LogicAgent_G {
    AGENT_Z(MenuLogicAgent_G, LogicAgent_G, &MenuLogicAgent_G::ReallyStartMenu);

public:
    void Init() override;
    /// Closes the menus and fades over to that level. Below 0: the one whose number the running game has.
    void LaunchGame(s32 level);
    /// They close, and their tune ends.
    void LeaveMenus();

    void ActivateGame() override;
    virtual void ReallyStartMenu();
};
