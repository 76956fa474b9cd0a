/// Owns the missions that run, and carries out what follows their end.
#pragma once

#include "Manipulator_Z.h"
#include "Missions_G.h"

class Agent_Z;
class CheckpointVolAgent_G;
class Creatures_G;
class EndMissionVolumeAgent_G;
class EvenementVolAgent_G;
class IT_Carrying;
class IT_Break;
class IT_COLLECT_G;
class MissionDef_G;
class MissionTemplate_G;
class MissionVolumeAgent_G;
class Player_G;

class MissionManager_G : public Manipulator_Z {
public:
    void Update(f32 dt) override {}

    // ---- A level starts: these three, in this order
    void StartGameActivation() { fadeInAtActivation = true; }
    void GameActivated() {}
    /// The level fades in, unless somebody has taken that over.
    void EndGameActivation();

    /// Set by the menus before the level starts.
    void SetMissionLaunchedFrom(LAUNCHER from) { launcher = from; }
    LAUNCHER GetMissionLaunchedFrom() const { return launcher; }

    /// While the end of a mission is carried out.
    bool AreInteractionsFrozen() const { return interactionsFrozen; }
    void UnfreezeInteractions() { interactionsFrozen = false; }
    void RegisterPlayer(Player_G& player) { UnfreezeInteractions(); }
    void AfterMenu() { UnfreezeInteractions(); }

    // The level's progress remembers those that ask for it.
    void CollectedObject(IT_COLLECT_G& item, Player_G* player);
    void BreakObject(IT_Break& thing);

    // To build: missions. None runs, so nobody hears these and they find nothing.
    void AddMission(MissionVolumeAgent_G& volume) {}
    void StartMission(MissionDef_G& mission, bool restart) {}
    /// Without a mission: the one of the highest priority. False when it doesn't run.
    bool WinMission(MissionDef_G* mission) { return false; }
    void LoseMission() {}
    void ContinueAfterMission(MissionDef_G& mission) {}
    void RestartMissionAfterMenu(MissionDef_G& mission) {}
    bool RemoveMission(MissionTemplate_G* mission, bool silent) { return false; }

    void LevelWillChange(s32 level) {}
    void MenuActivated() {}
    void GameReseted() {}
    void RtcShut(const Name_Z& cutscene) {}
    void OnIT_BreakHit(IT_Break& thing) {}
    void PlayerLifeDecreased() {}
    void CarryingLanded(IT_Carrying& thing) {}
    /// True when a mission puts him back in its own way.
    bool CancelCheckPoint(Creatures_G& player) { return false; }
    void PlayerDied(Creatures_G& player) {}
    // For the chase, if one runs.
    void DeathRTCWillStart() {}
    void DeathRTCWillEnd() {}
    void PlayerToCheckPoint(Player_G& player) {}
    // From volumes.
    void PlayerEnterCheckPoint(Player_G& player, CheckpointVolAgent_G& volume) {}
    void EnterEndMissionVolume(EndMissionVolumeAgent_G& volume, Agent_Z& player) {}
    void ExitEndMissionVolume(EndMissionVolumeAgent_G& volume, Agent_Z& player) {}
    void EnemyEnterEndMissionVolume(EndMissionVolumeAgent_G& volume, Agent_Z& enemy) {}
    void ObjectEnterEndMissionVolume(EndMissionVolumeAgent_G& volume, Agent_Z& object) {}
    bool EvenementVolAgentForbidden(const EvenementVolAgent_G& volume) const { return false; }
    /// The global mission counts anew.
    void UpdateGlobalValues() {}

    bool MissionForbidLoadingScreen() { return false; }
    bool InputForbidden() const { return false; }
    bool IsMissionActive(MISSION_TYPE type) const { return false; }
    bool IsMissionActive(const MissionDef_G& mission) const { return false; }
    bool IsMissionActive(const MissionVolumeAgent_G& volume) const { return false; }
    MissionTemplate_G* GetMissionTemplate(const MissionDef_G* mission) const { return nullptr; }
    MissionTemplate_G* GetHighestPriorityMission() const { return nullptr; }
    bool IsMultiPlayerMissionRunning() const { return false; }
    MissionTemplate_G* GetMissionWithObjectif() const { return nullptr; }
    MissionDef_G* GetMissionToRestart() const { return nullptr; }
    bool AutoCompletionWaitForMission() const { return false; }
    MissionDef_G* GetMissionForAutoCompletion() const { return nullptr; }

private:
    LAUNCHER launcher = LAUNCHER::Level;
    bool fadeInAtActivation = false;
    bool interactionsFrozen = false;
};
