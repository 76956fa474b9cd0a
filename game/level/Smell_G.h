/// The trail that the hero can sniff out.
#pragma once

#include "LevelService_G.h"

class Smell_G : public LevelService_G {
public:
    /// It shows from the one to the other.
    void Begin() {}
    void End() {}
    void DisableNow() {}
    // To build: the trail.
};
