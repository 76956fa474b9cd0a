/// Plays the effects of the libraries by name.
#pragma once

#include "ObjectGame_Z.h"

class GameParticleMgr_G : public ObjectGame_Z {
public:
    void Update(f32 dt) override {}
    // To build: the pools.
};
