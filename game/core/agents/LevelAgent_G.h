/// Carries the play from one level to the next, for the whole run: menus, doors and missions leave here what is to
/// happen when the next level starts, and each such wish is fulfilled once. It also says whether the player may act.
#pragma once

#include "Agent_Z.h"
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
    /// A save that was loaded puts him where he last stood.
    void RegisterPlayer(Player_G& player);
    /// All that is in it is there. Who would wake on nothing begins where the level wants it.
    void LevelIsSet();
    void AddTime(f32 dt) { timeInLevel += dt; }
    f32 GetTimeInLevel() const { return timeInLevel; }

    /// True while the hero must not obey and volumes must wait: in fades, pauses, movies and most cutscenes, at the end
    /// of a mission, and while there is no hero.
    bool PlayerInteractionsFreezed() const;

    // ---- What texts name in braces: "Go to {level}?"
    void AddTextVariable(const Name_Z& name, const char* value);
    /// Null when there is none.
    const char* GetTextVariable(const Name_Z& name) const;
    void RemoveTextVariable(const Name_Z& name);
    /// Copies the text with the values in their places, up to the first name that is unknown; values may name others.
    /// False when none was put in.
    bool UpdateVariableInBuffer(const char* text, std::span<char> out) const;

    // ---- Wishes for the next start
    String_Z<16> movie;
    String_Z<16> characterName; ///< who comes through the door
    WaitingLines afterMenu;
    WaitingLines afterActivation; ///< nobody adds to these today
    s32 pendingLaunch = -1;       ///< a level, for when the cutscene is shut; nobody sets it today
    bool placePlayer = false;     ///< where the save that was loaded left him
    bool fadeOnRegister = false, fadeAtActivation = false, fadeAfterRtc = false;
    bool keepBlackScreen = false; ///< and the hero may act in it

    /// Where the hero began this level; nobody asks today.
    struct Start {
        Vec3f position = VEC3F_NULL;
        Quat rotation = QUAT_NULL;
        s32 level = -1;
    } start;
    /// Where he last stood on his own feet, whoever he was, and goes on after a save.
    Start firmPlace;
    Vec3f replacementPosition = VEC3F_NULL; ///< where "ReplacePLayer" puts the players: always the origin

private:
    struct TextVariable {
        Name_Z name;
        String_Z<64> value;
    };

    virtual void BhvToLevel();
    virtual void BhvChangeLevel();
    virtual void BhvToMenu();
    s32 FindTextVariable(const Name_Z& name) const;
    bool AppendWithValues(const char* text, std::span<char> out, s32 depth) const;

    f32 timeInLevel = 0;
    std::optional<Start> wakingFrom; ///< where the level had put him
    s32 nextLevel = 0;
    String_Z<16> nextRtc, launchRtc, launchRtcFather;
    BaseObject_ZHdl manipulator;
    DynArray_Z<TextVariable> textVariables;
};

/// The one of the whole run.
LevelAgent_G& LevelAgent();
