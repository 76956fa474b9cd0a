/// Progress on the console's memory cards.
#pragma once

#include "SaveGame_Z.h"

class GCMcManager_Z : public SaveGame_Z {
    // To build: memory cards.
};
