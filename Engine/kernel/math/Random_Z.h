/// The pseudo-random numbers of the program, all from one sequence. What happens in a level depends on the order of the
/// calls.
#pragma once

#include "NumberTypes.h"

void InitRandom(s32 seed);
/// Above 0 and below 1.
f32 Random();
/// A whole number from min to max, both included.
s32 Alea(s32 min, s32 max);

/// The generator itself. When `state` is 0 or less, it is a seed, and the sequence starts again.
f32 ran1(s32* state);
