/// The shooting gallery and the signals of the study, played with the controller alone.
#pragma once

#include "Hero.h"
#include "SampleDisc.h"

/// Steers the sight of a running gallery onto that node, as the camera shows it. False when it doesn't get there.
bool AimAt(Play& play, Hero& nib, const Node_Z& target);

// Each walks into its volume, unless the mission runs already, and ends when he is handed back.
bool WinGallery(LevelPlay& play, Hero& nib);
bool WinSemaphore(LevelPlay& play, Hero& nib);
