/// A run through gates against the clock, without a time limit. At a gate named INTER, the time on the screen stands
/// still for a moment; any other gate is the finish. When the hero enters the mission's volume again, the run starts
/// again. Of the volume's children, the mission only shows the volumes and creatures; other things stay hidden.
/// The line ENDSOUTSIDE in the text of the mission's volume names another volume, which is attached to it. The run is
/// lost when the hero leaves that volume, or when the player starts another mission. Missions that start by themselves,
/// or that another mission starts, don't count.
#pragma once

#include "MissionTemplate_G.h"
#include <optional>

class Mission_TimeCount : public MissionTemplate_G {
public:
    static void TellWords(WordList_G& words);
    static void CheckNeeds(MissionNeeds_G& needs);
    void SetUpMission(bool restart) override;
    void Update(f32 dt, bool interactionsFrozen) override;
    void EnterEndMissionVolume(EndMissionVolumeAgent_G& gate, Agent_Z& player) override;
    f32 GetTimeOfRun() const override { return elapsed; }
    MissionDef_G* GetMissionForRestart() const override { return GetIfItHasStart(); }

private:
    /// Whether the hero is in the volume that ENDSOUTSIDE names. Empty when there is none, or no hero.
    std::optional<bool> IsOnCourse() const;
    bool HasBegunAnother();

    f32 holdTime = -1; ///< seconds until the time on the screen moves again
    f32 elapsed = 0;   ///< in seconds; keeps counting in cutscenes, but not while the game is paused
    /// Whether the hero has been on the course. A run that starts by itself may begin far away from it.
    bool wasOnCourse = false;
};
