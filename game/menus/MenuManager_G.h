/// The menus of one game.
#pragma once

#include "BaseInGameDatas_G.h"
#include "Missions_G.h"

class MenuManager_G : public BaseInGameDatas_G {
public:
    void ActiveInGameMenu(s32 viewport, MENU_TYPE menu, const MenuParams* params) {}
    void PlayerPadAffectedByPaddleChecker(s32 player) {}
    // To build: the menus.
};
