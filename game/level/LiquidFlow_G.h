/// Jets of water and other liquids.
#pragma once

#include "LevelService_G.h"

class LiquidFlow_G : public LevelService_G {
    // To build: the jets.
};
