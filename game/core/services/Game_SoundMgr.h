/// Sounds that follow the things of a level.
#pragma once

#include "ObjectGame_Z.h"

class Game_SoundMgr : public ObjectGame_Z {
public:
    void Update(f32 dt) override {}
    // To build: the emitters.
};
