/// Questions about the missions that are running, for code that needn't know anything else about missions. The mission
/// manager answers them.
#pragma once

#include "Menus_G.h"
#include "Missions_G.h"

class MissionDef_G;
class MissionVolumeAgent_G;

/// Whether this mission, the mission of this volume, or any mission of this type is running.
bool IsMissionActive(MISSION_TYPE type);
bool IsMissionActive(const MissionDef_G& record);
bool IsMissionActive(const MissionVolumeAgent_G& volume);
LAUNCHER GetMissionLaunchedFrom();
