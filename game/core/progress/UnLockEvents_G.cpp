/*
 * Reads rules that tie a target to a condition, and opens a target once the conditions of all its
 * rules hold. The commands fill one list: a rule must be added before a text, a cutscene or a
 * mission can be attached to its target. CheckUnlock goes over that list until nothing more opens.
 * The rules don't hold what is open or won; UnlockInfo_G reads and changes that in the missions,
 * the levels, the profile and UnlockFlags. ForceUnlock works from the other end: it makes a
 * target's conditions true, so that a later CheckUnlock opens it.
 */
#include "UnLockEvents_G.h"
#include "Console_Z.h"
#include "DVXGameMgr_G.h"
#include "Flags_G.h"
#include "LevelData_G.h"
#include "Log_Z.h"
#include "MissionInfo_G.h"
#include "Missions_G.h"
#include "ProgressStream_G.h"
#include "ScriptManager_G.h"
#include <algorithm>

UnLockEvents_G& UnlockEvents() { return ScriptMgr().GetUnlockEvents(); }

namespace {

using Kind = UnlockInfo_G::Kind;

struct Keyword {
    const char* word;
    s32 value;
};
// The rows must stay in the order of Kind, because GetValues also uses a kind as the index of its
// row.
constexpr Keyword Kinds[] = {{"MISSION", s32(Kind::Mission)}, {"LEVEL", s32(Kind::Level)},
                             {"ABILITY", s32(Kind::Ability)}, {"DIFFICULTY", s32(Kind::Difficulty)},
                             {"ALWAYS", s32(Kind::Always)},   {"ALLMISSIONS", s32(Kind::AllMissions)}};
constexpr Keyword Abilities[] = {{"WALLJUMP", Ability::WallJump},
                                 {"POWERJUMP", Ability::PowerJump},
                                 {"SMASHJUMP", Ability::SmashJump},
                                 {"LONGJUMP", Ability::LongJump}};
constexpr Keyword Difficulties[] = {{"MODE_EASY", s32(Difficulty::Easy)},
                                    {"MODE_NORMAL", s32(Difficulty::Normal)},
                                    {"MODE_HARD", s32(Difficulty::Difficult)},
                                    {"MODE_NIGHTMARE", s32(Difficulty::Nightmare)}};

/// -1 for an unknown word.
s32 ValueOf(std::span<const Keyword> table, const char* word) {
    const auto found = std::ranges::find_if(table, [&](const Keyword& known) { return !fstricmp(known.word, word); });
    return found == table.end() ? -1 : found->value;
}

// Always answers false, so a caller can log and fail in one statement. In the GetValues that
// counts words, this false becomes 0.
bool Refuse(const char* asker, const char* what, const char* word) {
    LogLine("%s: there is no %s \"%s\"", asker, what, word);
    return false;
}

// Answers a reference, because Unlock also writes through it. The index must be that of an
// existing level.
bool& IsLevelOpened(s32 level) { return ScriptMgr().GetLevelData(level)->Advancement.LevelOpened; }

bool AreAllMissionsWon() {
    for (const LevelData_G* level : ScriptMgr().GetLevels())
        for (const MissionDef_G* mission : level->Advancement.GetMissions())
            if (MissionInfo_G::Of(mission->Id.type).CountsForAllMissions && !mission->IsWon()) return false;
    return true;
}

} // namespace

bool UnlockInfo_G::GetValues(const Console_Z& console, s32& word) {
    const s32 taken = GetValues(console.GetParamStr(0), console.GetParamStr(word), console.GetParamStr(word + 1),
                                console.GetParamStr(word + 2));
    // After a failure `taken` is 0, so `word` stays at the words that weren't understood.
    word += taken;
    return taken > 0;
}

// For "MISSION", "SHED", "MISSION_COLLECT1", `value` becomes the index of SHED, `mission` becomes
// COLLECT and 0, and the answer is 3. A failure can leave the object partly filled, so the callers
// here drop it.
s32 UnlockInfo_G::GetValues(const char* asker, const char* keyword, const char* name, const char* missionName) {
    if (ValueOf(Kinds, keyword) < 0) {
        if (*keyword)
            LogLine("%s: MISSION, LEVEL or ALWAYS must be here, not \"%s\"", asker, keyword);
        else
            LogLine("%s: a condition is missing at the end, such as ALWAYS", asker);
        return 0;
    }
    kind = Kind(ValueOf(Kinds, keyword));
    if (kind == Kind::Always || kind == Kind::AllMissions) {
        Text.StrCpy(Kinds[s32(kind)].word);
        return 1;
    }

    // TransferNotices identifies targets in a save by this text, so with another format the
    // notices in existing saves would no longer match.
    Text.Sprintf("%c %s", Kinds[s32(kind)].word[0], name);
    value = kind == Kind::Ability      ? ValueOf(Abilities, name)
            : kind == Kind::Difficulty ? ValueOf(Difficulties, name)
                                       : ScriptMgr().GetLevelDataId(ScriptMgr().GetLevelData(name));
    // The second word of a mission is its level, so that is what the log reports as unknown.
    if (value < 0) return Refuse(asker, kind == Kind::Mission ? "LEVEL" : keyword, name);
    if (kind != Kind::Mission) return 2;

    mission = MissionId_G::FromName(Name_Z(missionName));
    if (mission.type == MISSION_TYPE::NONE) return Refuse(asker, keyword, missionName);
    Text.SprintfCat(" %s%d", MissionInfo_G::Of(mission.type).Name, mission.index + 1);
    return 3;
}

MissionDef_G* UnlockInfo_G::GetMission() const {
    // The mission is looked up at each call. GetValues checks only that the level exists and the
    // name is well formed, so null is possible here.
    return kind == Kind::Mission ? ScriptMgr().GetLevelData(value)->Advancement.GetMission(mission) : nullptr;
}

bool UnlockInfo_G::ConditionOkToUnlock() const {
    // As a condition, a mission must be won; as a target, it only has to be open. A mission that
    // the level doesn't have is never won, so it keeps the target shut. The other kinds mean the
    // same in both roles.
    if (kind == Kind::Mission) return GetMission() && GetMission()->IsWon();
    return kind == Kind::AllMissions ? AreAllMissionsWon() : AlreadyUnlocked();
}

void UnlockInfo_G::ForceCondition() const {
    if (kind == Kind::AllMissions) {
        for (const LevelData_G* level : ScriptMgr().GetLevels())
            for (MissionDef_G* each : level->Advancement.GetMissions()) each->Now().Won = true;
    } else if (MissionDef_G* needed = GetMission()) {
        // Sets only the flag: CountWin isn't called, so no win is counted and no points are paid.
        needed->Now().Won = true;
    } else {
        Unlock();
    }
}

bool UnlockInfo_G::AlreadyUnlocked() const {
    switch (kind) {
    // True for a missing mission, because Unlock can't change it. Otherwise CheckUnlock would try
    // to open it in every pass and never end.
    case Kind::Mission: return !GetMission() || GetMission()->IsOpened();
    case Kind::Level: return IsLevelOpened(value);
    case Kind::Ability: return (ScriptMgr().UnlockFlags & u32(value)) != 0;
    case Kind::Difficulty: return Profile().IsDifficultyOpen(value);
    default: return true;
    }
}

void UnlockInfo_G::Unlock() const {
    if (MissionDef_G* target = GetMission()) target->Now().Opened = true;
    if (kind == Kind::Level) IsLevelOpened(value) = true;
    if (kind == Kind::Ability) ScriptMgr().UnlockFlags |= u32(value);
    if (kind == Kind::Difficulty) Profile().OpenDifficulty(value);
}

// ---- Commands

UnlockRule_G* UnLockEvents_G::FindRule(const UnlockInfo_G& target) {
    UnlockRule_G* found = std::ranges::find(rules, target, &UnlockRule_G::Target);
    return found == rules.end() ? nullptr : found;
}

UnlockRule_G* UnLockEvents_G::FindRule(const Console_Z& console, s32 word) {
    UnlockInfo_G target;
    if (!target.GetValues(console, word)) return nullptr;
    UnlockRule_G* rule = FindRule(target);
    if (!rule) Refuse(console.GetParamStr(0), "rule for", target.Text);
    return rule;
}

bool UnLockEvents_G::AddUnlockEvent(const Console_Z& console) {
    UnlockRule_G rule;
    s32 word = 1;
    if (!rule.Target.GetValues(console, word)) return false;
    // Relies on the order of Kind: from Always on, the kinds are conditions only. Nothing has been
    // added to the list at this point.
    if (rule.Target.kind >= Kind::Always) return Refuse(console.GetParamStr(0), "way to open", rule.Target.Text);
    return rule.Condition.GetValues(console, word) && rules.Add(rule) >= 0;
}

bool UnLockEvents_G::AddUnlockTTInfos(const Console_Z& console) {
    // Parameter 1 is the text's number, so the words of the target start at 2.
    UnlockRule_G* rule = FindRule(console, 2);
    if (rule) rule->TextId = console.GetParamInt(1);
    return rule != nullptr;
}

bool UnLockEvents_G::AddUnlockRTCInfos(const Console_Z& console) {
    UnlockRule_G* rule = FindRule(console, 2);
    if (rule) rule->RtcName.StrCpy(console.GetParamStr(1));
    return rule != nullptr;
}

bool UnLockEvents_G::AddUnlockPlayMission(const Console_Z& console) {
    UnlockInfo_G played;
    s32 word = 1;
    // Moves `word` on to the target's words: from 1 to 4, since a mission takes three words.
    if (!played.GetValues(console, word)) return false;
    // Unlike a rule's mission, this one must already be declared, because the rule keeps its
    // pointer.
    if (!played.GetMission()) return Refuse(console.GetParamStr(0), "declared mission", played.Text);
    const UnlockRule_G* first = FindRule(console, word);
    if (!first) return false;
    // Each rule for the target gets the mission, since CheckUnlock may open the target while it
    // handles any of them.
    for (UnlockRule_G& rule : rules) {
        if (rule.Target != first->Target) continue;
        rule.PlayMissionLevel = played.value;
        rule.PlayMission = played.GetMission();
    }
    return true;
}

// ---- Opening

void UnLockEvents_G::CheckUnlock(bool silently) {
    // Starts from the first rule again, because conditions that held in an earlier call may have
    // become false since, as after a load.
    for (UnlockRule_G& rule : rules) rule.inTheWay = 0;
    // Repeats until a pass opens nothing, as an opened target can be the condition of an earlier
    // rule. If rule 0 opens B when A is open, and rule 1 always opens A, the first pass opens A,
    // the second B, and the third ends the loop.
    for (bool opened = true; std::exchange(opened, false);) {
        for (UnlockRule_G& rule : rules) {
            const auto isInTheWay = [&](const UnlockRule_G& other) {
                return other.Target == rule.Target && !other.Condition.ConditionOkToUnlock();
            };
            if (rule.Target.AlreadyUnlocked()) continue;
            // Continues where the last search stopped. Within one call things only open, so a
            // condition that held still holds. Reaching the end means that no rule for this target
            // is in the way.
            rule.inTheWay = s32(std::find_if(rules.begin() + rule.inTheWay, rules.end(), isInTheWay) - rules.begin());
            if (rule.inTheWay < rules.GetSize()) continue;
            // What is always open is no news, and without a text there is nothing to tell.
            if (!silently && rule.Condition.kind != Kind::Always && rule.TextId != -1) rule.JustUnlocked = true;
            rule.Target.Unlock();
            opened = true;
        }
    }
}

void UnLockEvents_G::ResetJustUnlocked() {
    for (UnlockRule_G& rule : rules) rule.JustUnlocked = false;
}

void UnLockEvents_G::TransferNotices(ProgressStream_G& save) {
    const s32 count = save.Count(s32(std::ranges::count_if(rules, &UnlockRule_G::JustUnlocked)), sizeof(u32));
    if (save.IsWriting()) {
        // Writes as many names as the count above promised; both go by JustUnlocked.
        for (const UnlockRule_G& rule : rules)
            if (Name_Z target(rule.Target.Text); rule.JustUnlocked) save.Fields(target);
        return;
    }
    for (s32 i = 0; i < count; ++i) {
        Name_Z target;
        save.Fields(target);
        // A notice returns only if its target is open, so CheckUnlock must run before this when
        // loading. A name that no rule has is read and dropped, which keeps the stream in step.
        for (UnlockRule_G& rule : rules)
            rule.JustUnlocked |=
                rule.TextId != -1 && Name_Z(rule.Target.Text) == target && rule.Target.AlreadyUnlocked();
    }
}

void UnLockEvents_G::ForceUnlock(UnlockRule_G& rule) {
    // `beingForced` ends the recursion when rules depend on each other in a circle.
    if (rule.beingForced || rule.Target.AlreadyUnlocked()) return;
    rule.beingForced = true;
    for (const UnlockRule_G& other : rules) {
        if (other.Target != rule.Target || other.Condition.ConditionOkToUnlock()) continue;
        // What the condition names may itself be shut, such as a mission that must be won. Its own
        // conditions are forced first, so that it opens too and isn't just marked as won.
        if (UnlockRule_G* before = FindRule(other.Condition)) ForceUnlock(*before);
        other.Condition.ForceCondition();
    }
    rule.beingForced = false;
}

void UnLockEvents_G::ForceUnlock(MissionDef_G& mission) {
    // Any rule for the mission will do, because the call goes through all rules with the same
    // target.
    for (UnlockRule_G& rule : rules)
        if (rule.Target.GetMission() == &mission) return ForceUnlock(rule);
    mission.Now().Opened = true;
}

// A level that no rule is about stays as it is.
void UnLockEvents_G::ForceLevelUnLock(s32 level) {
    for (UnlockRule_G& rule : rules)
        if (rule.Target.kind == Kind::Level && rule.Target.value == level) return ForceUnlock(rule);
}

// With several unmet conditions, answers that of the first rule in the list. The pointer leads
// into `rules`, so it isn't for keeping while rules are added.
const UnlockInfo_G* UnLockEvents_G::FindWhatShuts(s32 level) const {
    for (const UnlockRule_G& rule : rules)
        if (rule.Target.kind == Kind::Level && rule.Target.value == level && !rule.Target.AlreadyUnlocked() &&
            !rule.Condition.ConditionOkToUnlock())
            return &rule.Condition;
    return nullptr;
}

s32 UnLockEvents_G::FindText(const MissionDef_G& mission) const {
    for (const UnlockRule_G& rule : rules)
        if (rule.Target.GetMission() == &mission) return rule.TextId;
    return -1;
}
