/// The switch mission of the shed. A test can give it another text.
#pragma once

#include "MissionPlay.h"
#include "Restage.h"
#include "ScriptManager_G.h"

struct SwitchMission : testing::Test, MissionPlay {
    SwitchMission() : MissionPlay("SHED", "MISSION_SWITCH1") {}

    /// Gives the mission's volume that text, and a new agent that reads it.
    void Restage(const std::string& text) {
        Rewrite(missionName, text);
        Recast<MissionVolumeAgent_G>(missionName).InitVolume();
    }
    /// Tells the volume that Nib has entered it. True when the mission is running afterwards.
    bool Enters() {
        Volume().DelayedEntering(Agent_ZHdl(nib.Agent().GetHandle()));
        return Running() != nullptr;
    }
    static MissionDef_G& Hopscotch() { return *ScriptMgr().GetMission("SHED", "MISSION_MINIGAME1"); }
};
