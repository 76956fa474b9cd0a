/// The place for effects that are drawn with the level. This game has none.
#pragma once

#include "LevelService_G.h"

class InGameFX_G : public LevelService_G {};
