/// The display lists that particles are drawn with.
#pragma once

#include "ParticlesManager_Z.h"

class GCParticlesManager_Z : public ParticlesManager_Z {
    // To build: the display lists.
};
