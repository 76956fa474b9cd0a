/// A course along its volume's spline to the first end volume. In story mode, losing a life loses the mission.
///
/// Lines of its volume's text:
/// - FORCEONNEARESTRAFT puts the hero on the nearest raft.
/// - RTCDREAMWIN and RTCDREAMLOSE cutscene [father]: after a win or a loss, the next level starts with that cutscene,
///   if this level has DREAM in its name.
#pragma once

#include "MissionTemplate_G.h"

class Mission_Dream : public MissionTemplate_G {
public:
    static void TellWords(WordList_G& words);
    static void CheckNeeds(MissionNeeds_G& needs);
    bool TutorialInExtraMode() const override { return false; }
    void SetUpMission(bool restart) override;
    void RestartMission() override;
    void Update(f32 dt, bool interactionsFrozen) override;
    void CleanMission() override;

    void EnterEndMissionVolume(EndMissionVolumeAgent_G& end, Agent_Z& player) override;
    AfterDeath PlayerDied(Creatures_G& player) override;
    void PlayerLifeDecreased() override;

    bool GetMissionSmelloObjectif(Vec3f& out) const override;
    MissionDef_G* GetMissionForRestart() const override { return onRaft ? MissionDef : GetIfItHasStart(); }
    bool CanQuitMissionFromMenuPause(Destination& out) const override;

private:
    void WatchHeading(f32 dt);

    f32 wrongWayTime = 0; ///< seconds for which the hero has faced backwards without a break
    bool onRaft = false;
    bool reachedEnd = false, lostLife = false;
};
