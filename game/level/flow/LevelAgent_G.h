/// Carries the play from one level to the next, for the whole run: menus, doors and missions leave here what is to
/// happen when the next level starts, and each such wish is fulfilled once. It also says whether the player may act.
#pragma once

#include "Agent_Z.h"
#include "HeroPlace_G.h"
#include <optional>

class LevelManipulator_G;
class Player_G;

class LevelAgent_G : public Agent_Z {
    AGENT_Z(LevelAgent_G, Agent_Z, &LevelAgent_G::BhvToLevel, &LevelAgent_G::BhvChangeLevel, &LevelAgent_G::BhvToMenu);

public:
    /// Console lines that wait for their moment, each in a place of its own.
    struct WaitingLines {
        static constexpr s32 Count = 4;
        /// Takes the first place that is free; false when there is none.
        bool Add(const char* line);
        void PushAll();
        String_Z<256> lines[Count];
    };

    LevelAgent_G() { EnableFlag(AgentFlag::AlwaysRuns); }
    void Init() override;
    void Reset() override;
    bool MarkHandles() override;
    LevelManipulator_G& GetLevelManipulator() const;

    // ---- Leaving
    /// Where msg_change_level leads, and the cutscene with which that level begins.
    void SetNextLevel(s32 index, const char* cutscene);
    void SetLaunchRTC(const char* cutscene, const char* fatherDummy);
    /// The screen stays as it is until the level says otherwise.
    void LaunchCurrent(s32 index);
    /// False when the disc has no level for it.
    bool BackToMenu();

    // ---- What has happened
    void AfterMenu() { afterMenu.PushAll(); }
    void RtcShut();
    void GameActivated();
    void RegisterPlayer();
    /// A mission that begins with the level shows it when it is ready.
    void BeginInBlack();
    /// Another one is being set up. Volumes don't hear of players until LetHimWake.
    void LevelComes() { isLevelSet = false; }
    bool IsLevelSet() const { return isLevelSet; }
    void AddTime(f32 dt);
    f32 GetTimeInLevel() const { return timeInLevel; }

    /// True while the hero must not obey and volumes must wait: in fades, pauses, movies and most cutscenes, at the end
    /// of a mission, and while there is no hero.
    bool PlayerInteractionsFreezed() const;

    // ---- Where he goes on
    /// In the level that comes next, if that is the place's own; else he begins where the level wants it.
    void WakeAt(const HeroPlace_G& place) { wakingPlace = place; }
    /// All that is in the level is there, won, broken and taken as he left it. He is put where he wakes, if that is
    /// still firm, and only now do volumes hear of him.
    void LetHimWake();
    /// True while volumes hear of who goes on where he left.
    bool WakesWhereHeWas() const { return wakesWhereHeWas; }
    /// After a fall and after a save he goes on from there.
    void GoOnFrom(Player_G& player, const Vec3f& position, const Quat& rotation);

    // ---- Wishes for the next start
    String_Z<16> movie;
    String_Z<16> characterName; ///< who comes through the door
    WaitingLines afterMenu;
    WaitingLines afterActivation; ///< nobody adds to these today
    s32 pendingLaunch = -1;       ///< a level, for when the cutscene is shut; nobody sets it today
    bool fadeOnRegister = false, fadeAtActivation = false, fadeAfterRtc = false;
    bool keepBlackScreen = false;           ///< and the hero may act in it
    Vec3f replacementPosition = VEC3F_NULL; ///< where "ReplacePLayer" puts the players: always the origin

private:
    virtual void BhvToLevel();
    virtual void BhvChangeLevel();
    virtual void BhvToMenu();

    void ClearForgottenBlack(f32 dt);

    f32 timeInLevel = 0;
    f32 timeInBlack = 0; ///< in which nothing comes for which the screen was kept so
    bool isLevelSet = false, wakesWhereHeWas = false;
    std::optional<HeroPlace_G> wakingPlace; ///< until a level has been set
    s32 nextLevel = 0;
    String_Z<16> nextRtc, launchRtc, launchRtcFather;
    BaseObject_ZHdl manipulator;
};

/// There is one for the whole run.
LevelAgent_G& LevelAgent();
