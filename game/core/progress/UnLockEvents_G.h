/// The rules by which missions, levels, abilities and difficulties open. A target opens when the conditions of all
/// rules for it are true. For example, the level GUTTER opens when the first COLLECT mission of the level SHED is won:
///
///     UnlockNeed LEVEL GUTTER  MISSION SHED MISSION_COLLECT1
///
/// A save doesn't store which missions and abilities are open: after a load, the rules open them again. It does store
/// what the player hasn't been told yet.
#pragma once

#include "DynArray_Z.h"
#include "MissionDef_G.h"

class Console_Z;
class ProgressStream_G;

/// A target or a condition.
struct UnlockInfo_G {
    enum class Kind : s32 { Mission, Level, Ability, Difficulty, Always, AllMissions, Unknown };

    /// Reads the words of the running command, from `word` on, and moves `word` past them. False, with a line in the
    /// log, when they name nothing.
    bool GetValues(const Console_Z& console, s32& word);
    /// Reads up to three words, such as "MISSION", "SHED" and "MISSION_COLLECT1". Answers how many of them it has used.
    /// If they name nothing, answers 0 and logs a line, in which `asker` says where the words come from.
    s32 GetValues(const char* asker, const char* keyword, const char* name, const char* missionName);
    /// Null for other kinds, and for a mission that the level doesn't have.
    MissionDef_G* GetMission() const;
    bool operator==(const UnlockInfo_G& other) const {
        return kind == other.kind && value == other.value && mission == other.mission;
    }

    // For a condition.
    bool ConditionOkToUnlock() const;
    void ForceCondition() const;
    // For a target. AlreadyUnlocked is also true when there is nothing to open, such as for a mission that the level
    // doesn't have.
    bool AlreadyUnlocked() const;
    void Unlock() const;

    Kind kind = Kind::Unknown;
    s32 value = 0; ///< the level's index, the ability's bit or the difficulty's number
    MissionId_G mission;
    String_Z<64> Text; ///< names it in logs and saves: "M SHED COLLECT1"
};

struct UnlockRule_G {
    UnlockInfo_G Target, Condition;

    // What happens when the target opens: the player gets a text, and a cutscene and a mission may start. If there is
    // no text, the cutscene and the mission don't start, either.
    s32 TextId = -1;
    String_Z<16> RtcName;
    s32 PlayMissionLevel = -1; ///< not used: the mission knows its level
    MissionDef_G* PlayMission = nullptr;
    bool JustUnlocked = false; ///< it has a text, its target has opened, and the player hasn't been told yet

    bool beingForced = false;
    /// Used by CheckUnlock: the first rule that keeps the target shut. The rules before it no longer do.
    s32 inTheWay = 0;
};

class UnLockEvents_G : public HeapObject_Z {
public:
    // The commands UnlockNeed, UnlockTT, UnlockRTC and UnlockPlayMission. False, with a line in the log, for words that
    // name nothing.
    bool AddUnlockEvent(const Console_Z& console);
    bool AddUnlockTTInfos(const Console_Z& console);
    bool AddUnlockRTCInfos(const Console_Z& console);
    bool AddUnlockPlayMission(const Console_Z& console);

    /// Opens everything that the rules allow, including what waits for targets that open now. `silently`: the player
    /// isn't told about it.
    void CheckUnlock(bool silently);
    void ResetJustUnlocked();
    /// Reads or writes what has opened without the player having been told.
    void TransferNotices(ProgressStream_G& save);
    /// These open a mission or a level that the player hasn't earned yet. They make all conditions for it true, for
    /// example by marking missions as won; the next CheckUnlock then opens it. A mission without a rule opens at once.
    void ForceUnlock(MissionDef_G& mission);
    void ForceLevelUnLock(s32 level);

    /// What that level still waits for; null when it is open, or no rule is about it.
    const UnlockInfo_G* FindWhatShuts(s32 level) const;
    /// The text that tells the player that the mission is open; -1 for none.
    s32 FindText(const MissionDef_G& mission) const;

    const DynArray_Z<UnlockRule_G>& GetRules() const { return rules; }

private:
    /// The first rule for a target; null when there is none.
    UnlockRule_G* FindRule(const UnlockInfo_G& target);
    /// The first rule for the target that the running command names, starting with its word number `word`. Null, with a
    /// line in the log, when there is none.
    UnlockRule_G* FindRule(const Console_Z& console, s32 word);
    void ForceUnlock(UnlockRule_G& rule);

    DynArray_Z<UnlockRule_G> rules;
};

/// The only instance; it exists for the whole run.
UnLockEvents_G& UnlockEvents();
