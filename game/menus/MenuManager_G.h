/// The menus of one game.
#pragma once

#include "BaseInGameDatas_G.h"
#include "Missions_G.h"

class LogicAgent_G;

class MenuManager_G : public BaseInGameDatas_G {
public:
    void SetOwner(const Handle_Z<LogicAgent_G>& agent) {}
    void ActiveInGameMenu(s32 viewport, MENU_TYPE menu, const MenuParams* params) {}
    void DeactivateDatas() {}
    // To build: the menus.
};
