/// The camera of a player in a level.
#pragma once

#include "CameraAgent_Z.h"

class CameraAgent_G : public CameraAgent_Z {
    AGENT_Z(CameraAgent_G, CameraAgent_Z);
    // To build: the game's own camera.
};
