/// Owns the missions that have been started, tells them what happens in the level, and carries out what follows when
/// they end.
///
/// - A mission is three things: the record of how far the player has come (MissionDef_G), the volume in the level where
///   it starts (MissionVolumeAgent_G), and, while it is running, an object of its type (MissionTemplate_G).
/// - Most steps have to wait for a cutscene, a menu or a change of level. So the manager queues console lines, whose
///   commands call it again when their turn comes (MissionCommands.cpp).
/// - While a mission handles an event, it may start another mission, or remove itself.
///
/// MissionVolumeAgent_G.h tells how to add a mission to a level, MissionInfo_G.h how to add a type.
///
/// Sources: MissionManager_G.cpp (the list, levels, questions), _Start.cpp, _Ending.cpp, _Events.cpp.
#pragma once

#include "Manipulator_Z.h"
#include "MissionOptions.h"
#include "MissionTemplate_G.h"

class MissionManager_G : public Manipulator_Z {
public:
    ~MissionManager_G() override;
    void Init() override;
    /// Forgets which menus are waiting, and which mission has queued a change of level. AreInteractionsFrozen answers
    /// false afterwards. The missions keep running.
    void Reset() override;
    void Update(f32 dt) override;

    // ---- Levels
    /// Set by the menus before a level or a mission starts. So far they always set LAUNCHER::Level.
    void SetMissionLaunchedFrom(LAUNCHER from) { launcher = from; }
    /// Whether missions are played as part of their level, with movies and cutscenes. Otherwise a menu has started one
    /// as a separate game.
    bool IsPlayedInLevel() const { return launcher == LAUNCHER::Level || launcher == LAUNCHER::Tutorial; }
    /// Removes the missions, except those that are to continue in the next level.
    void LevelWillChange();
    void VolumeWillGo(const MissionVolumeAgent_G& volume);
    // These three are called in this order when a level starts.
    void StartGameActivation() { fadeInAtActivation = true; }
    void GameActivated();
    /// Fades the level in, unless a mission or a cutscene is going to do that.
    void EndGameActivation();

    // ---- Starting
    void AddMission(MissionVolumeAgent_G& volume);
    /// Whether the volume ignores the hero when he enters it. Usually, it does so while its mission is running.
    /// Missions of some types start again at each entry: their volume ignores him only in the first moment after the
    /// start, because he may just have been put at a place inside it.
    bool IgnoresEntry(const MissionVolumeAgent_G& volume) const;
    /// Starts a mission that is in the list. AddMission and restarts queue the console line that calls this.
    void StartMission(MissionDef_G& record, bool restart);
    /// Queues a cutscene of the current level, which plays at the node `father`. Another cutscene, `before`, can play
    /// before it. `father` and `before` may be empty. During an in-game cutscene, there are black bars, and the hero
    /// can't act. `fadesIn`: as in EXT_NoStackLoadAndPlayRtc. False when the level doesn't have `cutscene`; nothing is
    /// played then.
    static bool LaunchInLevelRTC(const char* cutscene, const char* father, bool fadesIn, const char* before = "");
    /// Queues a cutscene of the current level. False when `cutscene` has no name, or there is no current level.
    static bool PlayCutscene(const MissionOptions::Cutscene& cutscene, bool fadesIn = true);

    // ---- Ending
    /// Wins the mission of `record` or, if that is null, the mission with the highest priority. False when there is
    /// none.
    bool WinMission(MissionDef_G* record);
    void LoseMission();
    // Called by the functions of the same names in MissionTemplate_G.
    void MissionSuccess(MissionTemplate_G& mission);
    void MissionFailure(MissionTemplate_G& mission, bool withMenu);
    /// Makes a game that is saved now continue where this won mission takes the hero. The player may save in the menu,
    /// before the hero is there. If a closing cutscene has already taken him there, it is his checkpoint, too, unless
    /// he is fleeing in a chase that goes on.
    static void KeepEndForSaves(MissionTemplate_G& mission);
    /// Carries out what follows the menu at a mission's end: plays cutscenes, takes the hero to another place and
    /// starts the next mission, as the volume's text says.
    void ContinueAfterMission(MissionDef_G& record);
    void RestartMissionAfterMenu(MissionDef_G& record) { toRestart = &record; }
    void AfterMenu();
    /// Deletes the mission. False when it isn't in the list. `silent`: without CleanMission, so that nothing in the
    /// level is undone.
    bool RemoveMission(MissionTemplate_G* mission, bool silent);
    /// Some missions stay in the list after their win (MissionRemovedAfterSuccess). If the mission of that record is
    /// one of them and has been won, removes it, so that it can start again.
    void RemoveOneThatStayed(const MissionDef_G& record);
    void ReleaseAllMissions(bool restartGlobals, bool silent);
    /// True from a mission's win until play continues after it, and while the hero is taken to a mission's destination.
    /// Meanwhile, the hero doesn't obey the player, and checkpoints and most missions' volumes ignore him
    /// (LevelAgent_G::PlayerInteractionsFreezed).
    bool AreInteractionsFrozen() const { return interactionsFrozen; }
    void UnfreezeInteractions() { interactionsFrozen = false; }

    // ---- Events, passed on to all missions. The first three are also stored in the level's progress, if the thing or
    // the enemy is of a kind that is saved.
    void CollectedObject(IT_COLLECT_G& item, Player_G* player);
    void BreakObject(IT_Break& thing);
    /// Ignores an enemy that doesn't come from a dummy of the enemy generator.
    void EnemyKilled(Creatures_G& enemy);
    /// Only stores that the enemy of the dummy with this index was beaten. The missions don't hear of it.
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
    /// True when a mission puts the hero back itself.
    bool CancelCheckPoint(Creatures_G& player);
    void MissionJustWon(const MissionDef_G& won);
    void PlayerDied(Creatures_G& player);
    void PlayerLifeDecreased();
    // These two go only to the chase, if one is active.
    void DeathRTCWillStart();
    void DeathRTCWillEnd();

    // ---- Questions. To ask only whether a mission is active, include ActiveMissions_G.h instead.
    // The searches answer the first match, or null.
    MissionTemplate_G* GetMissionTemplate(const MissionDef_G* record) const;
    MissionTemplate_G* GetMissionOn(const MissionVolumeAgent_G& volume) const;
    MissionTemplate_G* GetActiveMission(MISSION_TYPE type) const;
    /// The active mission of a class: `GetActive<Mission_Heist>()`. The class names its type in the constant `OwnType`.
    template <class Mission>
    Mission* GetActive() const {
        return static_cast<Mission*>(GetActiveMission(Mission::OwnType));
    }
    /// The mission with the highest priority; among equals, the latest. Mission_Global, which is always running,
    /// doesn't count.
    MissionTemplate_G* GetHighestPriorityMission() const;
    MissionTemplate_G* GetMissionWithObjectif() const;
    MissionDef_G* GetMissionToRestart() const;
    /// Whether the next level loads without a loading screen. Call this only once for each level that loads: a call may
    /// change what the next call answers.
    bool MissionForbidLoadingScreen();
    bool InputForbidden() const;
    /// Whether a mission is about to be won after a fade to black.
    bool IsAboutToWin() const;
    bool EvenementVolAgentForbidden(const EvenementVolAgent_G& volume) const;
    bool AutoCompletionWaitForMission() const;
    MissionDef_G* GetMissionForAutoCompletion() const;
    /// In the order in which they were made.
    const DynArray_Z<MissionTemplate_G*>& GetMissions() const { return missions; }

    bool RunningTimeFrozen = false; ///< the clocks of all missions stand still

private:
    friend LAUNCHER GetMissionLaunchedFrom();

    /// The menus that open only after play has continued (AskForSaveAfter).
    struct WaitingMenus {
        MissionDef_G *success = nullptr, *gameWon = nullptr, *failure = nullptr;
        MENU_TYPE successKind = MENU_TYPE::MissionSuccess;
        bool noLoadingScreen = false;
    };

    /// Makes a mission and adds it to the list. Null for a type that has no class, and when the heap is full.
    MissionTemplate_G* AllocMission(MISSION_TYPE type);
    void StartGlobalMissions();
    void PrepareMission(MissionTemplate_G& mission, MissionVolumeAgent_G& volume, bool reused);
    void PushStart(MissionTemplate_G& mission);
    bool ChangeLevelForMission(const MissionTemplate_G& mission);
    void PushStartAsOtherCharacter(const MissionTemplate_G& mission);

    void SucceedInLevel(MissionTemplate_G& mission);
    /// Takes the hero to the place where the mission leads. True when this changes the level.
    bool GoToDestination(const MissionTemplate_G& mission);
    /// Postpones the menu at the mission's end until play has continued. After a loss there is no menu if the player
    /// has given up or has already seen it, or if the mission forbids it.
    void KeepMenuForLater(MissionTemplate_G& mission);
    void PushWaitingMenus();
    /// Carries out the unlock rules that have just been fulfilled. Each shows its text, plays its cutscene and starts
    /// its mission.
    void AnnounceUnlocked();

    /// The next mission in the list after the one with `number`, which may have been removed meanwhile. Null after the
    /// last mission; 0 gives the first.
    MissionTemplate_G* GetMissionAfter(s32 number) const;
    /// The first mission for which `matches` answers true, or null. `matches` may change the list.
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
    template <class Act>
    void ForEachMissionBackwards(Act act) const {
        for (s32 i = missions.GetSize() - 1; i >= 0; i = Min(i, missions.GetSize()) - 1) act(*missions[i]);
    }

    DynArray_Z<MissionTemplate_G*> missions;
    LAUNCHER launcher = LAUNCHER::Level;
    MissionDef_G* changesLevel = nullptr; ///< the mission that has queued a change of level
    MissionDef_G* toRestart = nullptr;
    WaitingMenus waiting;
    bool fadeInAtActivation = false;
    bool interactionsFrozen = false;
};

/// The program's only mission manager.
MissionManager_G& Missions();
