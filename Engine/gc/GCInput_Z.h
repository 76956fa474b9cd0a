/// The console's controllers.
#pragma once

#include "InputPlatForm_Z.h"

class GCInput_Z : public InputPlatForm_Z {
    // To build: reading the controllers.
};
