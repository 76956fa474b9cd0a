/// A race of rafts along the volume's spline, for people and for the machine's racers. Each starts on the raft nearest
/// to his plot. The countdown waits until everybody has a controller; the first at an end volume ends it for all.
/// It splits the screen, which stays so for the rest of the level.
#pragma once

#include "Mission_MultiTemplate_G.h"
#include "Missions_G.h"
#include "SplineInfo_G.h"

class Mission_Multi_Race : public Mission_MultiTemplate_G {
public:
    static constexpr MISSION_TYPE OwnType = MISSION_TYPE::MULTI_RACE;

    static void CheckNeeds(MissionNeeds_G& needs);
    void SetUpMission(bool restart) override;
    /// By a reset of the level, which moors the rafts again.
    void RestartMission() override;
    void Update(f32 dt, bool interactionsFrozen) override;
    void CleanMission() override;
    bool DoMissionAskToSave() const override { return false; }
    bool IsWonByHero() const override { return ranks[0] == 1; }

    void GameReseted() override;
    bool CancelCheckPoint(Creatures_G& player) override;
    void EnterEndMissionVolume(EndMissionVolumeAgent_G& end, Agent_Z& player) override;

    /// The course.
    SplineInfo_G GetSplineInfo() const;
    /// From 1; 0 for who doesn't take part.
    Ranks GetPlayersPosition() const override { return ranks; }
    /// Only the winner has one: he ends it for the others.
    Times GetPlayersTime() const override;
    bool HasTimeInMission() const override { return true; }

private:
    enum class Phase { Gathering, CountingDown, Racing, Over };

    void LockRafts(bool locked) const;
    /// Asks who has none. True when all have one.
    bool GatherControllers() const;
    void StartCountdown();
    /// By how far they have come, behind the winner if there is one.
    void UpdateRanks(const Agent_Z* winner);
    void ShowRanks() const;

    Phase phase = Phase::Gathering;
    f32 timeToStart = 0; ///< seconds
    Ranks ranks = {};
};
