/// Plays the chase over the RIDGE with the controller.
#pragma once

#include "Hero.h"
#include "SampleDisc.h"

/// Each function plays one section from its start: the first up to the gate, the second from there to the end.
bool RunToGate(LevelPlay& play, Hero& nib);
bool RunHome(LevelPlay& play, Hero& nib);
/// Plays the chase from its start until it is won.
inline bool WinChase(LevelPlay& play, Hero& nib) { return RunToGate(play, nib) && RunHome(play, nib); }
