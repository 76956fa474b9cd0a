/// The one pseudo-random sequence of the program. Levels depend on the order of the draws.
#pragma once

#include "NumberTypes.h"

void InitRandom(s32 seed);
/// In (0, 1).
f32 Random();
/// A whole number from min to max, both included.
s32 Alea(s32 min, s32 max);

/// The generator itself; `state` at or below 0 starts it anew.
f32 ran1(s32* state);
