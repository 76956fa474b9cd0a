/// Owns the missions that run, and carries out what follows their end.
#pragma once

#include "Manipulator_Z.h"
#include "Missions_G.h"

class MissionDef_G;
class MissionTemplate_G;

class MissionManager_G : public Manipulator_Z {
public:
    void Update(f32 dt) override {}
    void LevelWillChange(s32 level) {}
    void StartGameActivation() {}
    void GameActivated() {}
    void EndGameActivation() {}
    void MenuActivated() {}
    void GameReseted() {}
    void PlayerLifeDecreased() {}
    /// The global mission counts anew.
    void UpdateGlobalValues() {}
    bool MissionForbidLoadingScreen() { return false; }
    bool AreInteractionsFrozen() const { return false; }
    bool IsMissionActive(MISSION_TYPE type) const { return false; }
    bool IsMissionActive(const MissionDef_G& mission) const { return false; }
    MissionTemplate_G* GetHighestPriorityMission() const { return nullptr; }
    LAUNCHER GetMissionLaunchedFrom() const { return LAUNCHER::Level; }
    bool IsMultiPlayerMissionRunning() const { return false; }
    bool InputForbidden() const { return false; }
    void RegisterPlayer(class Player_G& player) {}
    // To build: missions.
};
