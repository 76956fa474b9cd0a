/// Runs the game's rules beside the engine's agents: levels, missions, the hero's progress.
#pragma once

#include "ABC_ScriptManager.h"

class ScriptManager_G : public ABC_ScriptManager {
    // To build: the screen that names a disc error and tries again once the disc is back.
    // To build: levels, characters, missions and everything else that scripts define.
};
