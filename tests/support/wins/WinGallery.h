/// Plays the shooting gallery and the signals of the study with the controller alone.
#pragma once

#include "Hero.h"
#include "SampleDisc.h"

/// Steers the sight of the running gallery until it is over that node on the screen. False when it doesn't get there.
bool AimAt(Play& play, Hero& nib, const Node_Z& target);

// Each function walks into the mission's volume, unless the mission is already running, and returns when it has been
// won and has ended.
bool WinGallery(LevelPlay& play, Hero& nib);
bool WinSemaphore(LevelPlay& play, Hero& nib);
