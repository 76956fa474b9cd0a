/// Where a mission starts.
#pragma once

class MissionVolumeAgent_G {
public:
    static void InitAllVolumes() {}
    static void CheckAnims() {}
    /// Those that start by themselves do, if they are open and not yet won.
    static void CheckAutostartMissions() {}
    /// The level's conditions hear of every mission that is won already.
    static void ReportWonMissions() {}
    // To build: the volume.
};
