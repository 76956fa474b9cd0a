/// A level as the start-up script defines it, and the player's progress in it. It exists for the whole run, whether the
/// level is loaded or not.
#pragma once

#include "BaseObject_Z.h"
#include "LevelAdvancement_G.h"

/// Pictures that are loaded for a while, for a loading screen or a briefing.
struct MaterialLib {
    static constexpr Name_Z Loading{"LOADING"}, Briefing{"BRIEF"};

    /// Queues the commands that load the library; false when it has no file.
    bool Load() const;
    bool IsLoaded() const;
    /// Frees the library: at once if `now` is set, otherwise with queued commands.
    void Free(bool now) const;

    Name_Z Key;     ///< what it is for: Loading or Briefing
    s32 Value = -1; ///< for a loading screen: the text of its caption
    String_Z<9> FileName;
    String_Z<64> PathPrefix;
};

struct LevelRtc {
    enum Kind : s32 { InGame = 1, PlayerActive = 2, PlayerActiveOwnCamera = 3 };

    Kind kind = InGame;
    bool Shared = false; ///< true for a cutscene that every level has, except the menu level
    String_Z<9> Name;
    /// How unused objects are deleted after the cutscene. true: over several frames; false: all at once.
    bool CheckHandles = false;
    String_Z<32> Tune; ///< played once during the cutscene, in place of the level's music; mostly empty
};

class LevelData_G : public BaseObject_Z {
public:
    LevelData_G();

    /// The level's name in the player's language, or else its `LevelName`.
    const char* GetShownName() const;
    /// The tune to play now: that of a running mission, or else the level's usual one. NoMusic when the level has
    /// `slot` tunes or fewer; apart from that, `slot` changes nothing.
    s32 GetMusicId(s32 slot = 0) const;
    MissionDef_G* GetMissionCollect() const;
    MissionDef_G* GetMissionColony() const;
    /// Whether a mission of the level is open and not yet won. Missions without a name for the player don't count.
    bool HasMissionsToWin() const;

    // These answer null when the level has no such cutscene or library.
    const LevelRtc* GetRtc(const Name_Z& name) const;
    const MaterialLib* GetMaterialLib(const Name_Z& key) const;
    const MaterialLib* GetMaterialLibLoaded(const Name_Z& key) const;

    // For a menu that briefs the player before a mission; this game has none.
    void loadMissionBriefing();
    /// Also true when there is no briefing.
    bool IsMissionBriefingLoaded();
    void FreeMissionBriefing();

    s32 LevelIndex = 0;
    bool MenuLevel = false; ///< true: it has no player, and opens the menus
    bool InAllLevelsBuild = false;
    String_Z<9> BigFileName; ///< its short code, in upper case
    String_Z<32> LevelName;  ///< also the name of its world
    s32 NameTextId = 0;      ///< the text with the name that the player sees
    /// Played when the player comes in through a door: the cutscene, or else the movie.
    String_Z<32> EntryRtcName, EntryMovieName;
    String_Z<32> SecondRtcName;
    DynArray_Z<s32> MusicIds;
    DynArray_Z<MaterialLib> MaterialLibs;
    DynArray_Z<LevelRtc> Rtcs;
    bool BriefingPending = false;
    LevelAdvancement_G Advancement;

    /// The worst values that were measured in this level.
    struct MemoryStats {
        bool recorded = false;
        s32 lowestFree = 0x0FFFFFFF, smallestLargestBlock = 0x0FFFFFFF; ///< bytes
        s32 mostMatrices = 0;
    } MemStats;
};

/// The level that is being played or loaded.
LevelData_G* CurrentLevel();
