/// Where a mission starts.
#pragma once

#include "Name_Z.h"

class MissionVolumeAgent_G {
public:
    static void InitAllVolumes() {}
    static void CheckAnims() {}
    /// Those that start by themselves do, if they are open and not yet won.
    static void CheckAutostartMissions() {}
    /// The level's conditions hear of every mission that is won already.
    static void ReportWonMissions() {}
    /// The missions of the volumes of that name are opened and start anew, unless they are running.
    static void StartFromAnimation(const Name_Z& volume) {}
    // To build: the volume.
};
