/// Owns the missions that run, tells them what happens in the level, and carries out what follows their end.
///
/// - A mission is three things: the record of how far the player has come (MissionDef_G), the volume in the level where
///   it starts (MissionVolumeAgent_G), and, while it runs, an object of its type (MissionTemplate_G).
/// - Little happens at once. Cutscenes, menus and changes of level lie between a start and an end, so the manager
///   queues console lines, whose commands call back here (MissionCommands.cpp).
/// - A mission may start another, or remove itself, while it is being told something.
///
/// MissionVolumeAgent_G.h tells how to add a mission to a level, MissionInfo_G.h how to add a type.
///
/// Sources: MissionManager_G.cpp (the list, levels), _Start.cpp, _Ending.cpp, _Events.cpp.
#pragma once

#include "Manipulator_Z.h"
#include "MissionOptions.h"
#include "MissionTemplate_G.h"

class MissionManager_G : public Manipulator_Z {
public:
    ~MissionManager_G() override;
    void Init() override;
    /// Forgets the menus that wait; the missions run on.
    void Reset() override;
    void Update(f32 dt) override;

    // ---- Levels
    /// Set by the menus before the level starts.
    void SetMissionLaunchedFrom(LAUNCHER from) { launcher = from; }
    /// With its movies and cutscenes, and not as a game of its own.
    bool IsPlayedInLevel() const { return launcher == LAUNCHER::Level || launcher == LAUNCHER::Tutorial; }
    /// Missions are removed, but for those that ask to run on.
    void LevelWillChange();
    void VolumeWillGo(const MissionVolumeAgent_G& volume);
    // A level starts: these three, in this order.
    void StartGameActivation() { fadeInAtActivation = true; }
    void GameActivated();
    /// The level fades in, unless somebody has taken that over.
    void EndGameActivation();

    // ---- Starting
    void AddMission(MissionVolumeAgent_G& volume);
    /// Its mission runs, and isn't one that begins anew at each entry; or it has just begun, and he was put at a start
    /// that lies in the volume.
    bool IgnoresEntry(const MissionVolumeAgent_G& volume) const;
    /// The line that AddMission has queued.
    void StartMission(MissionDef_G& record, bool restart);
    /// False, and nothing is played, when the level has no such cutscene. Names may be empty.
    static bool LaunchInLevelRTC(const char* cutscene, const char* father, bool withStrips, const char* before = "");
    /// False when none is named, or no level is played.
    static bool PlayCutscene(const MissionOptions::Cutscene& cutscene);

    // ---- Ending
    /// Without a record: the one of the highest priority. False when it doesn't run.
    bool WinMission(MissionDef_G* record);
    void LoseMission();
    // For MissionTemplate_G, which has done its own part.
    void MissionSuccess(MissionTemplate_G& mission);
    void MissionFailure(MissionTemplate_G& mission, bool withMenu);
    /// The line that follows the menu.
    void ContinueAfterMission(MissionDef_G& record);
    void RestartMissionAfterMenu(MissionDef_G& record) { toRestart = &record; }
    void AfterMenu();
    /// Deletes it; false when it isn't in the list. `silent`: nobody hears of it, and nothing is undone.
    bool RemoveMission(MissionTemplate_G* mission, bool silent);
    /// Some missions stay after their win. While they do, they can't begin again.
    void RemoveOneThatStayed(const MissionDef_G& record);
    void ReleaseAllMissions(bool restartGlobals, bool silent);
    /// While the end of a mission is carried out.
    bool AreInteractionsFrozen() const { return interactionsFrozen; }
    void UnfreezeInteractions() { interactionsFrozen = false; }

    // ---- Events, for all missions. The level's progress remembers the first three, if they ask for it.
    void CollectedObject(IT_COLLECT_G& item, Player_G* player);
    void BreakObject(IT_Break& thing);
    /// One that no dummy has brought concerns nobody.
    void EnemyKilled(Creatures_G& enemy);
    /// Only counts it, for the dummy of that index.
    static void EnemyKilled(s32 dummy);
    void OnIT_BreakHit(IT_Break& thing);
    void MenuActivated();
    void GameReseted();
    void RegisterPlayer(Player_G& player);
    void RtcStarted(const Name_Z& cutscene);
    void RtcShut(const Name_Z& cutscene);
    void EnterEndMissionVolume(EndMissionVolumeAgent_G& end, Agent_Z& player);
    void EnemyEnterEndMissionVolume(EndMissionVolumeAgent_G& end, Agent_Z& enemy);
    void ObjectEnterEndMissionVolume(EndMissionVolumeAgent_G& end, Agent_Z& object);
    void ExitEndMissionVolume(EndMissionVolumeAgent_G& end, Agent_Z& player);
    void CarryingLanded(IT_Carrying& thing);
    void CarryingEaten(IT_Carrying& thing, CreaturesMove_G& eater);
    void StaticActionEnded(Creatures_G& puppet);
    void PlayerToCheckPoint(Player_G& player);
    void PlayerEnterCheckPoint(Player_G& player, CheckpointVolAgent_G& checkpoint);
    /// True when a mission puts him back in its own way.
    bool CancelCheckPoint(Creatures_G& player);
    void MissionJustWon(const MissionDef_G& won);
    void PlayerDied(Creatures_G& player);
    void PlayerLifeDecreased();
    // For the chase, if one runs.
    void DeathRTCWillStart();
    void DeathRTCWillEnd();

    // ---- Questions. Who only asks whether one is active needs no more than ActiveMissions_G.h.
    // Searches answer the first, or null.
    MissionTemplate_G* GetMissionTemplate(const MissionDef_G* record) const;
    MissionTemplate_G* GetMissionOn(const MissionVolumeAgent_G& volume) const;
    MissionTemplate_G* GetActiveMission(MISSION_TYPE type) const;
    /// `GetActive<Mission_Heist>()`. Who is asked for so says in its class which type it is: `OwnType`.
    template <class Mission>
    Mission* GetActive() const {
        return static_cast<Mission*>(GetActiveMission(Mission::OwnType));
    }
    /// The latest among equals; never the global one.
    MissionTemplate_G* GetHighestPriorityMission() const;
    MissionTemplate_G* GetMissionWithObjectif() const;
    MissionDef_G* GetMissionToRestart() const;
    bool MissionForbidLoadingScreen();
    bool InputForbidden() const;
    bool EvenementVolAgentForbidden(const EvenementVolAgent_G& volume) const;
    bool AutoCompletionWaitForMission() const;
    MissionDef_G* GetMissionForAutoCompletion() const;
    /// In the order in which they were made.
    const DynArray_Z<MissionTemplate_G*>& GetMissions() const { return missions; }

    bool RunningTimeFrozen = false; ///< no mission's clock runs

private:
    friend LAUNCHER GetMissionLaunchedFrom();

    /// The menus that come when the play has gone on.
    struct WaitingMenus {
        MissionDef_G *success = nullptr, *gameWon = nullptr, *failure = nullptr;
        MENU_TYPE successKind = MENU_TYPE::MissionSuccess;
        bool noLoadingScreen = false;
    };

    /// Null for a type that has no class, and when the heap is full.
    MissionTemplate_G* AllocMission(MISSION_TYPE type);
    void StartGlobalMissions();
    void PrepareMission(MissionTemplate_G& mission, MissionVolumeAgent_G& volume, bool reused);
    void PushStart(MissionTemplate_G& mission);
    bool ChangeLevelForMission(const MissionTemplate_G& mission);
    void PushStartAsOtherCharacter(const MissionTemplate_G& mission);

    void SucceedInLevel(MissionTemplate_G& mission);
    /// True when the level changes.
    bool GoToDestination(const MissionTemplate_G& mission);
    void DelayMenu(MissionTemplate_G& mission);
    void PushWaitingMenus();
    /// What a win has opened: the texts, cutscenes and missions that its rules name.
    void AnnounceUnlocked();

    /// The first of a higher number, which is the next in the list: numbers ascend in it. Null after the last.
    MissionTemplate_G* GetMissionAfter(s32 number) const;
    /// Until `matches` answers true. The list may change meanwhile.
    template <class Matches>
    MissionTemplate_G* FindMission(Matches matches) const {
        MissionTemplate_G* mission = GetMissionAfter(0);
        while (mission) {
            const s32 number = mission->GetNumber();
            if (matches(*mission)) break;
            mission = GetMissionAfter(number);
        }
        return mission;
    }
    template <class Act>
    void ForEachMission(Act act) const {
        FindMission([&](MissionTemplate_G& mission) { return act(mission), false; });
    }
    /// From the last to the first.
    template <class Act>
    void ForEachMissionBackwards(Act act) const {
        for (s32 i = missions.GetSize() - 1; i >= 0; i = Min(i, missions.GetSize()) - 1) act(*missions[i]);
    }

    DynArray_Z<MissionTemplate_G*> missions;
    LAUNCHER launcher = LAUNCHER::Level;
    MissionDef_G* changesLevel = nullptr; ///< has queued the next level
    MissionDef_G* toRestart = nullptr;
    WaitingMenus waiting;
    bool fadeInAtActivation = false;
    bool interactionsFrozen = false;
};

/// There is one for the whole run.
MissionManager_G& Missions();
