/// The ride behind the duck in DRAIN, played with the controller.
#pragma once

#include "Hero.h"
#include "SampleDisc.h"

/// Sprints down the middle of the canal until he is that far along Z, or has to stop. True when he is.
bool PaddleDownTo(Play& play, Hero& rider, f32 z);
/// From near its ring on the dam, until the record is won.
bool WinRaft(LevelPlay& play, Hero& nib);
