// Levels in which the player couldn't go on.
#include "SmallLevel.h"

namespace {

// ---- Where he continues, and where he wakes

// ---- Enemies and things that a mission needs again

// ---- Missions that open, start and end

// ---- Cutscenes

} // namespace
