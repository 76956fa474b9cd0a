/// The ropes, beams and poles of the level.
#pragma once

#include "LevelService_G.h"

class Ropes_G : public LevelService_G {
    // To build: gathering, drawing and finding them.
};
