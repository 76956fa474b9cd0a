/// Ranks the creatures of a level by their distance from the hero.
#pragma once

#include "ObjectGame_Z.h"

class CreaturesMgr_G : public ObjectGame_Z {
public:
    void Update(f32 dt) override {}
    // To build: the ranks.
};
