/// Sounds that follow the things of a level.
#pragma once

#include "ObjectGame_Z.h"

class Agent_Z;

class Game_SoundMgr : public ObjectGame_Z {
public:
    void Update(f32 dt) override {}
    void UpdateAgent(const Handle_Z<Agent_Z>& agent) {}
    // To build: the emitters.
};
