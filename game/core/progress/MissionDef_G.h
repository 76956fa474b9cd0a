/// A mission of a level, and the player's progress in it. It keeps its address and its number for the whole run; the
/// mission that is being played is another object (MissionTemplate_G).
#pragma once

#include "Memory_Z.h"
#include "Missions_G.h"
#include "Name_Z.h"
#include "Numbered_G.h"

using PlayerName = String_Z<19>;

/// Identifies a mission within its level.
struct MissionId_G {
    /// Finds the type and the index in a mission's name. The index counts from 0: "MISSION_COLLECT3" is COLLECT and 2.
    /// The type is NONE for any other name.
    static MissionId_G FromName(const Name_Z& name);
    String_Z<48> GetName() const;
    bool operator==(const MissionId_G&) const = default;

    MISSION_TYPE type = MISSION_TYPE::NONE;
    s32 index = 0;
};

/// The machines on which a mission exists.
namespace Platform {
enum : u32 { PC = 1, MAC = 2, PS2 = 4, GC = 8, WII = 16, ALL = 31 };
}

/// The progress in a mission, as it is saved. `Opened` isn't saved: after a load, the unlock rules set it again.
struct MissionRecord_G {
    static constexpr s32 NbRanks = 3, NoScore = -1;
    static constexpr f32 NoTime = -1;

    struct Flags {
        bool Opened = false; ///< may be started
        bool Won = false;
        bool Running = false;
    };

    Flags Story;
    s32 NbTimesPlayed = 0, NbTimesWon = 0;
    u8 KeptByte = 0; ///< for a type that keeps something between plays. None does today.

    s32 BestScores[NbRanks] = {NoScore, NoScore, NoScore}; ///< the highest first
    f32 BestTimes[NbRanks] = {NoTime, NoTime, NoTime};     ///< the shortest first
    PlayerName BestNames[NbRanks];                         ///< shared by both rankings
};

class MissionDef_G : public HeapObject_Z, public Numbered_G<MissionDef_G>, public MissionRecord_G {
public:
    explicit MissionDef_G(const MissionId_G& id) : Id(id) {}

    /// The flags that count at present: `Launched` while missions are started from a menu, otherwise `Story`. So a
    /// mission that was started from a menu and won isn't won in the story.
    Flags& Now();
    const Flags& Now() const { return const_cast<MissionDef_G*>(this)->Now(); }
    bool IsOpened() const { return Now().Opened; }
    bool IsWon() const { return Now().Won; }
    bool IsRunning() const { return Now().Running; }
    bool IsMissionOnCurrentPlateform() const { return (PlatformMask & Platform::GC) != 0; }
    /// Forgets that the mission has ever been played.
    void Reset();

    /// Counts a win. The first win earns points if the mission is played as part of the story. Answers the number of
    /// points.
    s32 CountWin();
    /// Enters the current score and time under the player's name.
    void UpdateBestScore();
    /// Enters a time. Answers its rank, or -1 when it has none.
    s32 UpdateBestTimes(f32 time, const char* name);
    /// Minutes, seconds and hundredths.
    static String_Z<16> DisplayTime(f32 time);
    static const char* DisplayName(const PlayerName& name) { return name.IsEmpty() ? "___" : name.Get(); }
    /// The name that the player sees; empty when its declaration has no text.
    const char* GetShownName() const;
    /// The level and the mission, for the log: "SHED COLLECT_1".
    String_Z<64> GetDebugText() const;

    // What the mission's declaration says.
    const MissionId_G Id;
    u32 PlatformMask = Platform::ALL;
    s32 DeclaredNumber = -1; ///< the number of the text with its name
    s32 PointsReward = 0;    ///< for the first win
    s32 LinkedLevel = -1;    ///< index of a level that the declaration may name; nothing reads it

    Flags Launched;   ///< replaces Story while missions are started from a menu: see Now
    u8 ExtraByte = 0; ///< whether it is open at first, as "SetDefaultMissionValues" stores it; nothing reads this

    s32 CurrentScore = NoScore;
    f32 CurrentTime = NoTime;
};
