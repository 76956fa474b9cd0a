/// Plays the ride behind the duck in DRAIN with the controller.
#pragma once

#include "Hero.h"
#include "SampleDisc.h"

/// Sprints down the canal until the rider is at `z` or beyond, or has to stop. True when he got there.
bool PaddleDownTo(Play& play, Hero& rider, f32 z);
/// Plays from near the mission's ring on the dam, until the mission is won.
bool WinRaft(LevelPlay& play, Hero& nib);
