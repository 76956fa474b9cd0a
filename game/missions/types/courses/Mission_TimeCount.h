/// A run through gates against the clock. At a gate named INTER the time shown stands still for a moment; any other is
/// the finish. Who comes through the start again begins anew.
/// Its volume's text: ENDSOUTSIDE volume, which names one below it. The run is lost when the hero leaves that volume,
/// or when the player begins another mission. Missions that start by themselves don't count.
#pragma once

#include "MissionTemplate_G.h"

class Mission_TimeCount : public MissionTemplate_G {
public:
    static void TellWords(WordList_G& words);
    static void CheckNeeds(MissionNeeds_G& needs);
    void SetUpMission(bool restart) override;
    void Update(f32 dt, bool interactionsFrozen) override;
    void EnterEndMissionVolume(EndMissionVolumeAgent_G& gate, Agent_Z& player) override;
    MissionDef_G* GetMissionForRestart() const override { return MissionDef; }

private:
    bool HasWalkedAway();
    bool HasBegunAnother();

    f32 holdTime = -1;        ///< seconds for which the display still stands
    f32 elapsed = 0;          ///< also while the hero is frozen
    bool wasOnCourse = false; ///< one that starts by itself may start far from it
};
