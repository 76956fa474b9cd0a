/// The console's voices.
#pragma once

#include "SoundManager_Z.h"

class GCSoundManager_Z : public SoundManager_Z {
    // To build: voices, sound banks and streams.
};
