/// The chore in the shed, which a test may give another text.
#pragma once

#include "MissionPlay.h"
#include "Restage.h"
#include "ScriptManager_G.h"

struct Chore : testing::Test, MissionPlay {
    Chore() : MissionPlay("SHED", "MISSION_SWITCH1") {}

    /// The volume is read anew with that text.
    void Restage(const std::string& text) {
        Rewrite(missionName, text);
        Recast<MissionVolumeAgent_G>(missionName).InitVolume();
    }
    /// As if he had come in, and whether it runs then.
    bool Enters() {
        Volume().DelayedEntering(Agent_ZHdl(nib.Agent().GetHandle()));
        return Running() != nullptr;
    }
    static MissionDef_G& Hopscotch() { return *ScriptMgr().GetMission("SHED", "MISSION_MINIGAME1"); }
};
