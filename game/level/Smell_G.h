/// The trail that the hero can sniff out.
#pragma once

#include "LevelService_G.h"

class Smell_G : public LevelService_G {
    // To build: the trail.
};
