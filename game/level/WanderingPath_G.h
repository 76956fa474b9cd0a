/// The ways on which creatures stroll.
#pragma once

#include "LevelService_G.h"

class WanderingPath_G : public LevelService_G {
    // To build: the ways.
};
