/// Leads from one level to the next. It exists for the whole run: menus, doors and missions store here what is to
/// happen when the next level starts. Each of these requests is carried out once. The agent also tells whether the
/// player may act.
#pragma once

#include "Agent_Z.h"
#include "HeroPlace_G.h"
#include <optional>

class LevelManipulator_G;

class LevelAgent_G : public Agent_Z {
    AGENT_Z(LevelAgent_G, Agent_Z, &LevelAgent_G::BhvToLevel, &LevelAgent_G::BhvChangeLevel, &LevelAgent_G::BhvToMenu);

public:
    /// Console lines that are kept until they are due.
    struct WaitingLines {
        static constexpr s32 Count = 4;
        /// Puts the line into the first free slot. False when there is none.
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
    /// Sets the level that msg_change_level starts, and the cutscene with which it begins.
    void SetNextLevel(s32 index, const char* cutscene);
    void SetLaunchRTC(const char* cutscene, const char* fatherDummy);
    /// Starts a level. If the screen is fading, the fade stops where it is.
    void LaunchCurrent(s32 index);
    /// Starts the level of the main menu. False when the disc has none.
    bool BackToMenu();

    // ---- Events: a menu or a cutscene ends, a level starts
    void AfterMenu() { afterMenu.PushAll(); }
    void RtcShut();
    void GameActivated();
    void RegisterPlayer();
    /// Starts the level with a black screen, because the text of a mission's volume asks for it.
    void BeginInBlack();
    /// Called when another level is being set up. Volumes don't notice players until LetHimWake.
    void LevelComes() { isLevelSet = false; }
    bool IsLevelSet() const { return isLevelSet; }
    void AddTime(f32 dt);
    f32 GetTimeInLevel() const { return timeInLevel; } ///< seconds, without pauses

    /// True while the hero must not obey the player, and some volumes, such as checkpoints, must ignore him: for
    /// example in fades, pauses, movies and most cutscenes, at the end of a mission, and while there is no hero.
    bool PlayerInteractionsFreezed() const;

    // ---- Where a saved game continues
    /// Makes the hero continue at `place`, if it is in the next level. Otherwise he starts where that level puts him.
    void WakeAt(const HeroPlace_G& place);
    /// Called when everything in the level is as the player left it. Puts the hero where he continues, if there is
    /// still firm ground, and lets volumes notice him from now on.
    void LetHimWake();
    /// True only while LetHimWake lets volumes notice a hero who continues where he left off. So a volume can tell that
    /// he hasn't just come in.
    bool WakesWhereHeWas() const { return wakesWhereHeWas; }

    // ---- Requests for the next start
    String_Z<16> movie;
    String_Z<16> characterName; ///< who is played in the next level
    WaitingLines afterMenu;
    WaitingLines afterActivation;           ///< console lines that follow the next level's first cutscene
    s32 pendingLaunch = -1;                 ///< a level to start after the cutscene; nothing sets it at present
    Vec3f replacementPosition = VEC3F_NULL; ///< where the command "ReplacePLayer" puts the players; nothing sets it

    // ---- When a black screen fades in (see ScreenFade_G.h)
    bool fadeOnRegister = false;   ///< as soon as the next hero is there
    bool fadeAtActivation = false; ///< when the next level starts, or its first cutscene
    bool fadeAfterRtc = false; ///< when the next cutscene ends, or already at its start if it doesn't fade in by itself
    /// Keeps the screen black between two missions, although the hero may act. The next mission fades it in. If none
    /// follows, the screen fades in after 2 seconds.
    bool keepBlackScreen = false;

private:
    virtual void BhvToLevel();
    virtual void BhvChangeLevel();
    virtual void BhvToMenu();

    void ClearForgottenBlack(f32 dt);

    f32 timeInLevel = 0;
    f32 timeInBlack = 0; ///< for ClearForgottenBlack: seconds for which the screen has been black without need
    bool isLevelSet = false, wakesWhereHeWas = false;
    std::optional<HeroPlace_G> wakingPlace; ///< where the hero continues in the next level; empty once that level has
                                            ///< been set up
    s32 nextLevel = 0;
    String_Z<16> nextRtc, launchRtc, launchRtcFather;
    BaseObject_ZHdl manipulator;
};

/// The only instance, which exists for the whole run.
LevelAgent_G& LevelAgent();
