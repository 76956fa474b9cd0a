/// Tells whether this is the European edition of the game.
#pragma once

#include "Globals_Z.h"

/// The game flags that mark the European edition. Timing50Hz also sets its frame rate; 0x101 has no other meaning.
constexpr u32 PalRegionFlags = 0x101 | GameFlag::Timing50Hz;

/// Whether this is the European edition. It has its own movies, and its own texts on the memory card.
inline bool IsPalRegion() { return gData.HasGameFlag(PalRegionFlags); }
