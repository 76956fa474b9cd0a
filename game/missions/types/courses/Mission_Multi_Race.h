/// A race on rafts along the volume's spline, for players and for racers that the computer controls. Each starts on the
/// raft nearest to his starting place. The countdown waits until every player has a pad. The first to reach an end
/// volume ends the race for all. For several players the race splits the screen, which stays split for the rest of the
/// level.
#pragma once

#include "Mission_MultiTemplate_G.h"
#include "Missions_G.h"
#include "SplineInfo_G.h"

class Mission_Multi_Race : public Mission_MultiTemplate_G {
public:
    static constexpr MISSION_TYPE OwnType = MISSION_TYPE::MULTI_RACE;

    static void CheckNeeds(MissionNeeds_G& needs);
    void SetUpMission(bool restart) override;
    /// Resets the level, which puts the rafts back at their places.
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
    /// The ranks count from 1; a player who doesn't take part has 0.
    Ranks GetPlayersPosition() const override { return ranks; }
    /// Only the winner has a time, because he ends the race for the others.
    Times GetPlayersTime() const override;
    bool HasTimeInMission() const override { return true; }

private:
    enum class Phase { Gathering, CountingDown, Racing, Over };

    void LockRafts(bool locked) const;
    /// While a player has no pad, tells him how to get one, and lets the first player go back to the menu. True when
    /// all have one.
    bool GatherControllers() const;
    void StartCountdown();
    /// Ranks the players by how far they have come. `winner`, if not null, is always first.
    void UpdateRanks(const Agent_Z* winner);
    void ShowRanks() const;

    Phase phase = Phase::Gathering;
    f32 timeToStart = 0; ///< seconds
    Ranks ranks = {};
};
