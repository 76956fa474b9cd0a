/// Combines several missions into one. Their volumes are children of the container's volume. It is won when all of them
/// are won or, if it has an end volume, when the hero enters that afterwards.
///
/// Lines of its volume's text: SUCCESSIVEOPEN (each win opens the next mission), AUTOSTARTSUBMISSIONS (open missions
/// start by themselves), DONTOPENSUB (something else opens them). If the volume has a material, the HUD counts the
/// missions that are won, with that material as the counter's icon.
#pragma once

#include "MissionTemplate_G.h"
#include "Missions_G.h"
#include "StaticArray_Z.h"

class Mission_Container : public MissionTemplate_G {
public:
    static constexpr MISSION_TYPE OwnType = MISSION_TYPE::CONTAINER;

    static void TellWords(WordList_G& words);
    static void CheckNeeds(MissionNeeds_G& needs);
    void SetUpMission(bool restart) override;
    void Update(f32 dt, bool interactionsFrozen) override;
    void CleanMission() override;
    /// Answers false when `cause` is one of the container's missions: the container then continues in the next level.
    /// When `cause` is null, the container forgets which of its missions were won.
    bool LeaveLevel(const MissionDef_G* cause) override;

    void EnterEndMissionVolume(EndMissionVolumeAgent_G& end, Agent_Z& player) override;
    void MissionJustWon(const MissionDef_G& won) override;

    MissionDef_G* MissionForAutoCompletion() override;
    bool AutoCompletionWaitForMission() const override { return true; }
    bool HasCounter() const { return hasCounter; }
    /// Whether `mission` is one of those that this container starts.
    bool Starts(const MissionDef_G& mission) const;

private:
    static constexpr s32 MostSubMissions = 8; ///< further ones are ignored
    using SubVolumes = StaticArray_Z<MissionVolumeAgent_G*, MostSubMissions>;

    SubVolumes GetSubVolumes() const;
    void OpenSubMissions();
    /// Starts all missions that are open and neither won nor running.
    void StartNextSubMission() const;
    bool AreSubMissionsWon() const;
    void UpdateInterface() const;

    StaticArray_Z<MissionDef_G*, MostSubMissions> subMissions;
    bool hasCounter = false, hasEndVolume = false;
    bool opensInTurn = false, startsThem = false, opensNone = false;
};
