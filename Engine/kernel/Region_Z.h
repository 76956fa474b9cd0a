/// Which edition of the game this is.
#pragma once

#include "Globals_Z.h"

/// The game flags that mark the European edition; 50 Hz timing is one of them.
constexpr u32 PalRegionFlags = 0x101 | GameFlag::Timing50Hz;

/// It has movies and card texts of its own.
inline bool IsPalRegion() { return gData.HasGameFlag(PalRegionFlags); }
