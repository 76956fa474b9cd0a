/// A level as the start-up script defines it, and the player's progress in it. It lives for the whole run, whether the
/// level is loaded or not.
#pragma once

#include "BaseObject_Z.h"
#include "LevelAdvancement_G.h"

/// Pictures that are loaded for a while: those of a loading screen, or of a briefing.
struct MaterialLib {
    static constexpr Name_Z Loading{"LOADING"}, Briefing{"BRIEF"};

    /// Queues the lines that load it; false when it has no file.
    bool Load() const;
    bool IsLoaded() const;
    /// `now`: not through the queue.
    void Free(bool now) const;

    Name_Z Key;     ///< what it is for
    s32 Value = -1; ///< of a loading screen: its caption
    String_Z<9> FileName;
    String_Z<64> PathPrefix;
};

struct LevelRtc {
    enum Kind : s32 { InGame = 1, PlayerActive = 2, PlayerActiveOwnCamera = 3 };

    Kind kind = InGame;
    bool Shared = false; ///< every level has it
    String_Z<9> Name;
    bool CheckHandles = false; ///< collects afterwards, bit by bit
    String_Z<32> Tune;         ///< takes the place of the level's while it plays; mostly empty
};

class LevelData_G : public BaseObject_Z {
public:
    LevelData_G();

    /// In the player's language, if the disc has a text for it.
    const char* GetShownName() const;
    /// The level's tune; another one while a heist runs. 0, silence, when it has no more than `slot` tunes.
    s32 GetMusicId(s32 slot = 0) const;
    MissionDef_G* GetMissionCollect() const;
    MissionDef_G* GetMissionColony() const;
    /// Whether a mission that has a name is open there, and not yet won.
    bool HasJobs() const;

    // Null for what the level doesn't have.
    const LevelRtc* GetRtc(const Name_Z& name) const;
    const MaterialLib* GetMaterialLib(const Name_Z& key) const;
    const MaterialLib* GetMaterialLibLoaded(const Name_Z& key) const;

    // For a menu that briefs the player before a mission; this game has none.
    void loadMissionBriefing();
    /// True, too, when it has none.
    bool IsMissionBriefingLoaded();
    void FreeMissionBriefing();

    s32 LevelIndex = 0;
    bool MenuLevel = false; ///< has no player, and opens the menus
    bool InAllLevelsBuild = false;
    String_Z<9> BigFileName; ///< its short code, in upper case
    String_Z<32> LevelName;  ///< of its world and its game
    s32 NameTextId = 0;      ///< what the player knows it by
    /// Played for who comes in through a door.
    String_Z<32> EntryRtcName, EntryMovieName;
    String_Z<32> SecondRtcName;
    DynArray_Z<s32> MusicIds;
    DynArray_Z<MaterialLib> MaterialLibs;
    DynArray_Z<LevelRtc> Rtcs;
    bool BriefingPending = false;
    LevelAdvancement_G Advancement;

    /// The worst that auto-play met here.
    struct MemoryStats {
        bool recorded = false;
        s32 lowestFree = 0x0FFFFFFF, smallestLargestBlock = 0x0FFFFFFF; ///< bytes
        s32 mostMatrices = 0;
    } MemStats;
};

/// The one that is played, or being loaded.
LevelData_G* CurrentLevel();
