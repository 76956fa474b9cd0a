/// Plays the shooting gallery and the signals of the study with the controller alone.
#pragma once

#include "Hero.h"
#include "SampleDisc.h"

/// Moves the crosshair of the shooting gallery onto that node. The gallery must be running. False when the crosshair
/// doesn't get there.
bool AimAt(Play& play, Hero& nib, const Node_Z& target);

// Each function walks into the mission's volume, unless the mission is already running, and returns when it has been
// won and has ended.
bool WinGallery(LevelPlay& play, Hero& nib);
bool WinSemaphore(LevelPlay& play, Hero& nib);
