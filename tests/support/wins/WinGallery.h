/// Plays the shooting gallery and the signals of the study with the controller alone.
#pragma once

#include "Hero.h"
#include "SampleDisc.h"

/// Steers the sight of the running gallery until the screen shows it on that node. False when it doesn't get there.
bool AimAt(Play& play, Hero& nib, const Node_Z& target);

// Each walks into the mission's volume, unless the mission runs already, and ends when it is won and over.
bool WinGallery(LevelPlay& play, Hero& nib);
bool WinSemaphore(LevelPlay& play, Hero& nib);
