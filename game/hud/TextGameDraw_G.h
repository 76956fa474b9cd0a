/// Texts that stand in the level.
#pragma once

#include "LevelService_G.h"

class TextGameDraw_G : public LevelService_G {
    // To build: the texts.
};
