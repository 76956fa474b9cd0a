/// Wins the missions at the strongbox and at the fuse board of STUDY, with the controller.
#pragma once

#include "Hero.h"
#include "SampleDisc.h"

/// Each walks straight into its ring, unless it runs already, reads what it is told, and plays until the win counts.
bool WinControlPanel(LevelPlay& play, Hero& nib);
bool WinWireConnect(LevelPlay& play, Hero& nib);

/// Sets all levers as the lights say, once.
bool MatchLights(LevelPlay& play, Hero& nib);
/// Waits until the board takes a press; answers the right button, or 0 when the time is up.
u16 AwaitFuse(LevelPlay& play);
/// Presses what is left of the path.
bool FollowPath(LevelPlay& play, Hero& nib);
