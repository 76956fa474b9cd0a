/// What all parts of the game ask about the missions that are played, without knowing them. The mission manager
/// answers.
#pragma once

#include "Menus_G.h"
#include "Missions_G.h"

class MissionDef_G;
class MissionVolumeAgent_G;

/// Whether one has started.
bool IsMissionActive(MISSION_TYPE type);
bool IsMissionActive(const MissionDef_G& record);
bool IsMissionActive(const MissionVolumeAgent_G& volume);
LAUNCHER GetMissionLaunchedFrom();
