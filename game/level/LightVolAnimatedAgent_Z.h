/// An animated thing that takes its light from the light volume in which it stands.
#pragma once

#include "AnimatedAgent_Z.h"

class LightVolAnimatedAgent_Z : public AnimatedAgent_Z {
    AGENT_Z(LightVolAnimatedAgent_Z, AnimatedAgent_Z);
    // To build: the light, when it joins a game.
};
