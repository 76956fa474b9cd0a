/// The prints that feet leave behind.
#pragma once

#include "LevelService_G.h"

class FootPrints_G : public LevelService_G {
    // To build: the prints.
};
