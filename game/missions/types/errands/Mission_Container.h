/// Makes one mission of those whose volumes are its volume's sons. It is won when they all are or, if it has an end
/// volume, when the player then comes there.
///
/// Its volume's text: SUCCESSIVEOPEN (each win opens the next), AUTOSTARTSUBMISSIONS, DONTOPENSUB (others open them).
/// With a material it shows a counter.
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
    /// It runs on in a level that one of its own asks for. When the player just leaves, their wins are forgotten.
    bool LeaveLevel(const MissionDef_G* cause) override;

    void EnterEndMissionVolume(EndMissionVolumeAgent_G& end, Agent_Z& player) override;
    void MissionJustWon(const MissionDef_G& won) override;

    MissionDef_G* MissionForAutoCompletion() override;
    bool AutoCompletionWaitForMission() const override { return true; }
    bool HasCounter() const { return hasCounter; }
    /// Whether it starts that one, which is one of its own.
    bool Starts(const MissionDef_G& mission) const;

private:
    static constexpr s32 MostSubMissions = 8; ///< further ones are ignored
    using SubVolumes = StaticArray_Z<MissionVolumeAgent_G*, MostSubMissions>;

    SubVolumes GetSubVolumes() const;
    void OpenSubMissions();
    /// All that are open and wait.
    void StartNextSubMission() const;
    bool AreSubMissionsWon() const;
    void UpdateInterface() const;

    StaticArray_Z<MissionDef_G*, MostSubMissions> subMissions;
    bool hasCounter = false, hasEndVolume = false;
    bool opensInTurn = false, startsThem = false, opensNone = false;
};
