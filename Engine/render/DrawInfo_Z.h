/// What one draw hands down to everything it draws.
#pragma once

#include "NumberTypes.h"

class Viewport_Z;

struct DrawInfo_Z {
    const Viewport_Z* viewport = nullptr;
    // To build: camera, matrices, lights, fog and levels of detail of the draw.
};
