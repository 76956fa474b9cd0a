/// What lies over the picture of all players: fades, strips, countdown and hints.
#pragma once

#include "BaseInGameDatas_G.h"

class GlobalInGameDatas_G : public BaseInGameDatas_G {
public:
    void GameActivated() {}
    // To build: countdown and hints.
};
