/// The hero visits every end volume among the children of the mission's volume, in any order. At each of them, the text
/// 94 appears.
#pragma once

#include "MissionTemplate_G.h"
#include <bitset>

class Mission_Goto : public MissionTemplate_G {
public:
    static void CheckNeeds(MissionNeeds_G& needs);
    /// Counts the end volumes. Doesn't call the base's function, so the hero and the camera stay where they are.
    void SetUpMission(bool restart) override;
    void EnterEndMissionVolume(EndMissionVolumeAgent_G& end, Agent_Z& player) override;

private:
    static constexpr s32 MostEnds = 32;

    s32 nbEnds = 0;
    std::bitset<MostEnds> reached;
};
