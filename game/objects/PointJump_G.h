/// The spots that the hero can land on.
#pragma once

#include "LevelService_G.h"

class PointJump_G : public LevelService_G {
    // To build: gathering and finding them.
};
