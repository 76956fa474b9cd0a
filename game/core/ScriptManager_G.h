/// Runs the game's rules beside the engine's agents: levels, missions, the hero's progress.
#pragma once

#include "ABC_ScriptManager.h"

class ScriptManager_G : public ABC_ScriptManager {
public:
    void Init() override;
    void MarkHandles() override;

private:
    BaseObject_ZHdl permanentDraw;
    // To build: levels, characters, missions and everything else that scripts define.
};
