/// The flight over the RIDGE, with the controller.
#pragma once

#include "Hero.h"
#include "SampleDisc.h"

/// Each from where its section begins: into the gate, and from there to the end.
bool RunToGate(LevelPlay& play, Hero& nib);
bool RunHome(LevelPlay& play, Hero& nib);
/// From its start, once its tutorial is read, until it is won.
inline bool WinChase(LevelPlay& play, Hero& nib) { return RunToGate(play, nib) && RunHome(play, nib); }
