/// Platforms that move in step with each other.
#pragma once

#include "NumberTypes.h"

class PLTF02_GROUP {
public:
    static inline constinit f32 animDefaultDuration = -1; ///< seconds of their round; -1 while there is none
    // To build: the platforms.
};
