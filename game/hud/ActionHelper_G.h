/// Signs over the things that the hero can use.
#pragma once

#include "LevelService_G.h"

class ActionHelper_G : public LevelService_G {
    // To build: the signs.
};
