/// Tells whether this is the European edition of the game.
#pragma once

#include "Globals_Z.h"

/// The game flags of the European edition. One of them is the 50 Hz timing.
constexpr u32 PalRegionFlags = 0x101 | GameFlag::Timing50Hz;

/// Whether this is the European edition. It has its own movies, and its own texts on the memory card.
inline bool IsPalRegion() { return gData.HasGameFlag(PalRegionFlags); }
