/// Questions about the missions that are running, for code that needn't know anything else about missions. The mission
/// manager answers them.
#pragma once

#include "Menus_G.h"
#include "Missions_G.h"

class MissionDef_G;
class MissionVolumeAgent_G;

/// Whether a mission is running: any mission of a type, a certain mission, or the mission of a volume.
bool IsMissionActive(MISSION_TYPE type);
bool IsMissionActive(const MissionDef_G& record);
bool IsMissionActive(const MissionVolumeAgent_G& volume);
LAUNCHER GetMissionLaunchedFrom();
