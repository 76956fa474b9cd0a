/// Where a mission starts.
#pragma once

#include "Numbered_G.h"
#include "VolumeAgent_Z.h"

class MissionDef_G;
class Player_G;

class MissionVolumeAgent_G : public VolumeAgent_Z, public Numbered_G<MissionVolumeAgent_G> {
    AGENT_Z(MissionVolumeAgent_G, VolumeAgent_Z);

public:
    /// Null when this level has none for it.
    static MissionVolumeAgent_G* GetVolumeForMissionDef(const MissionDef_G& mission) { return nullptr; }
    static void InitAllVolumes() {}
    static void CheckAnims() {}
    /// Those that start by themselves do, if they are open and not yet won.
    static void CheckAutostartMissions() {}
    /// The level's conditions hear of every mission that is won already.
    static void ReportWonMissions() {}
    /// The missions of the volumes of that name are opened and start anew, unless they are running.
    static void StartFromAnimation(const Name_Z& volume) {}
    /// Hides or shows the nodes that a volume links, up to its first empty link.
    static void VolumeHide(const CollisionVol_Z& volume, bool hide);
    /// Those that wait for it start, if he is in them.
    static void CheckPlayerPointJump(Player_G* player) {}

    /// Somebody has come in, and may act.
    void EnteringNOPIF(const Agent_ZHdl& agent) {}
    void StartMission(bool force, Player_G* player) {}

    s32 ObjectiveText = -1;
    bool AskForSaveAfter = false;      ///< the success menu comes when the play has gone on
    bool FailureAfterContinue = false; ///< and so does the failure menu
    // To build: the volume.
};
