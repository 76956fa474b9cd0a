/// Wins the small missions with the controller alone. Each Win function begins near the mission's volume, or just after
/// the mission has started, and ends when the mission is won. It reads the texts on the way. What follows the win is
/// left to the caller.
#pragma once

#include "Hero.h"
#include "SampleDisc.h"

// In the attic
bool WinTutorial(LevelPlay& play, Hero& nib);
bool WinColony(LevelPlay& play, Hero& nib);
// In the shed
bool WinCollect(LevelPlay& play, Hero& nib);
// In the gutter
bool WinGoto(LevelPlay& play, Hero& nib);
// In the garden
bool WinCollectTrigger(LevelPlay& play, Hero& nib);
bool WinContainer(LevelPlay& play, Hero& nib);

/// Walks from near the attic's cradle, until he is in the dream.
bool FallAsleep(LevelPlay& play, Hero& nib);
/// Plays the dream from its start. When it is won, he wakes up at the attic's Plot1_BED.
bool WinDream(LevelPlay& play, Hero& nib);
