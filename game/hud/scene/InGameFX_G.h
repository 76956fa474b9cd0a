/// An empty service, for effects that are drawn with the level.
#pragma once

#include "LevelService_G.h"

class InGameFX_G : public LevelService_G {};
