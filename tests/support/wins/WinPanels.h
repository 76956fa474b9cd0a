/// Wins the missions at the strongbox and at the fuse board of the STUDY with the controller.
#pragma once

#include "Hero.h"
#include "SampleDisc.h"

/// Each function walks straight into the mission's ring, unless the mission is already running, reads its texts, and
/// plays until it is won.
bool WinControlPanel(LevelPlay& play, Hero& nib);
bool WinWireConnect(LevelPlay& play, Hero& nib);

/// Sets all levers as the lights show. The mission needs this several times.
bool MatchLights(LevelPlay& play, Hero& nib);
/// Waits until the board accepts a press. Answers the button that must be pressed, or 0 when the time is up.
u16 AwaitFuse(LevelPlay& play);
/// Presses the remaining buttons of the current path.
bool FollowPath(LevelPlay& play, Hero& nib);
