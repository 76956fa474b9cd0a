/// The small missions, with the controller alone: each from near its volume, or from just after its start, until its
/// record is won. Texts on the way are read; what follows the win is the caller's.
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

/// From near the attic's cradle until he is in the dream.
bool FallAsleep(LevelPlay& play, Hero& nib);
/// From where the dream begins. He then wakes up at the attic's Plot1_BED.
bool WinDream(LevelPlay& play, Hero& nib);
