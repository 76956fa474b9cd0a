/*
 * Turns the text lines of a node into rules and applies them to that node. ParseUserDef reads the
 * text: the tables Conditions and Actions split a keyword into a test and an action, and
 * ReadSubject finds what the test is about. CheckConditions then goes through the rules in the
 * order of the text, so a later rule overrides an earlier one. It collects the visibility and the
 * teleport target on the way and applies them after the loop. From one check to the next, a rule
 * remembers only whether it held.
 */
#include "ConditionObj.h"
#include "ActiveMissions_G.h"
#include "AnimFrame_Z.h"
#include "EditorText_G.h"
#include "IT_Carrying.h"
#include "LevelData_G.h"
#include "Log_Z.h"
#include "Message_G.h"
#include "MissionManager_G.h"
#include "MissionTemplate_G.h"
#include "MovingAgent_Z.h"
#include "NodeTools_G.h"
#include "ObjectMove_Z.h"
#include "ScriptManager_G.h"
#include "ThingTools_G.h"
#include "World_Z.h"
#include <algorithm>
#include <cstring>
#include <string_view>

namespace {

using Rule = ConditionMission;
using Facts = Rule::Facts;

/// The rule's mission, from shortly before its start until it is about to be removed; null at other times.
const MissionTemplate_G* Running(const Rule& rule) {
    const MissionTemplate_G* played = Missions().GetMissionTemplate(rule.mission);
    return played && !played->SoonToBeCleaned ? played : nullptr;
}

template <ConditionEvent Event>
bool Happens(const Rule& rule, const Facts& facts) {
    // Without a mission, the event alone decides. P_DIED relies on this, as its rules never get a
    // mission.
    return facts.event == Event && (!rule.mission || facts.mission == rule.mission);
}
// `mission` can be used unchecked here and below, because ParseRule drops a rule whose mission
// wasn't found. The same goes for `level`.
bool IsOpen(const Rule& rule, const Facts&) { return rule.mission->IsOpened(); }
bool IsClosed(const Rule& rule, const Facts&) { return !rule.mission->IsOpened(); }
bool IsRunning(const Rule& rule, const Facts&) { return Running(rule) && Running(rule)->Started; }
bool IsWon(const Rule& rule, const Facts&) { return rule.mission->IsWon(); }
bool IsWonAndOver(const Rule& rule, const Facts&) { return rule.mission->IsWon() && !Running(rule); }
bool IsAllWon(const Rule&, const Facts&) { return ScriptMgr().GetLogicAdvancement() >= 1; }
// Facts has a null name while no cutscene counts, and a rule whose own name is null must not match
// that.
bool IsWatched(const Rule& rule, const Facts& facts) { return rule.name != Name_Z() && facts.cutscene == rule.name; }
bool IsLevelOpen(const Rule& rule, const Facts&) { return rule.level->Advancement.LevelOpened; }
bool IsAwaited(const Rule& rule, const Facts&) { return ScriptMgr().HasStoryToWin(*rule.level); }
bool IsPlayed(const Rule& rule, const Facts& facts) { return facts.character == rule.name; }
bool IsStory(const Rule&, const Facts&) { return GetMissionLaunchedFrom() == LAUNCHER::Level; }
bool IsFromMenu(const Rule& rule, const Facts& facts) { return !IsStory(rule, facts); }
// For O_HIDDEN, CheckConditions copies the other node's visibility before it asks the condition.
// As the answer is no, the action in the keyword has no effect.
bool Never(const Rule&, const Facts&) { return false; }

constexpr Words_G ObjectWords({{"CONDITION_OBJECT"}, {"DEFAULTHIDE"}, {"DONTHIDEUNHIDE"}, {"HIDEBYRTC"}});

using About = ConditionWord::About;

/// All conditions. The name of a condition is a part of the rule's keyword. The first name that fits counts, so
/// M_WONCLOSED must come before M_WON.
constexpr ConditionWord Conditions[] = {
    {"M_CLOSED", About::Mission, IsClosed},
    {"M_START", About::Mission, Happens<ConditionEvent::MissionStarts>},
    {"M_END", About::Mission, Happens<ConditionEvent::MissionEnds>},
    {"M_OPEN", About::Mission, IsOpen},
    {"M_NOTOPEN", About::Mission, IsClosed},
    {"M_RUNNING", About::Mission, IsRunning},
    {"M_WONCLOSED", About::Mission, IsWonAndOver},
    {"M_100", About::Nothing, IsAllWon},
    {"M_WON", About::Mission, IsWon},
    {"R_RUNNING", About::Cutscene, IsWatched},
    {"L_OPEN", About::Level, IsLevelOpen},
    {"L_TODO", About::Level, IsAwaited},
    {"P_PLAYER", About::Character, IsPlayed},
    {"P_DIED", About::Nothing, Happens<ConditionEvent::PlayerDied>},
    {"O_HIDDEN", About::Node, Never},
    {"PLATEFORM_WII", About::Nothing, Never},
    {"G_DEMO", About::Nothing, Never},
    {"LAUNCHED_FROM_STORY", About::Nothing, IsStory},
    {"LAUNCHED_FROM_MENU", About::Nothing, IsFromMenu},
};

struct ActionWord {
    const char* prefix;
    Rule::Action action;
};
// The prefixes are compared with the start of the keyword only, so UNHIDE_M_WON isn't taken for
// HIDE_, although it contains it.
constexpr ActionWord Actions[] = {{"TELEP_", Rule::Action::Teleport}, {"HIDE_", Rule::Action::Hide},
                                  {"RESET_", Rule::Action::Reset},    {"STARTANIM_", Rule::Action::StartAnim},
                                  {"STOP_", Rule::Action::Stop},      {"UNHIDE_", Rule::Action::UnHide}};

const ActionWord* FindAction(std::string_view keyword) {
    const auto isIts = [&](const ActionWord& known) { return keyword.starts_with(known.prefix); };
    const auto* found = std::ranges::find_if(Actions, isIts);
    return found == std::end(Actions) ? nullptr : found;
}

Node_ZHdl GetNodeByName(const char* word, const Node_Z& asker) {
    const Node_ZHdl found = asker.GetWorld() ? asker.GetWorld()->GetNodeByName(Name_Z(word)) : Node_ZHdl();
    if (!found.IsValid()) LogLine("Node inconnu dans un IT_Condition : %s (%s)", word, asker.GetDebugName());
    return found;
}

/// Looks up what the condition is about. False when it doesn't exist.
bool ReadSubject(Rule& rule, About about, const char* word, const Node_Z& owner) {
    switch (about) {
    case About::Mission: rule.mission = ConditionObj::GetMission(word, owner); return rule.mission != nullptr;
    case About::Node: rule.copied = GetNodeByName(word, owner); return rule.copied.IsValid();
    case About::Level:
        rule.level = ScriptMgr().GetLevelData(word);
        if (!rule.level && ScriptMgr().GetNbLevels() > 0)
            LogLine("%s: there is no level %s", owner.GetDebugName(), word);
        return rule.level != nullptr;
    default: rule.name = Name_Z(word); return true;
    }
}

void HideNode(Node_Z& node) {
    // CheckConditions can get here at each check. Thanks to this test, the agent gets its message
    // only when the node changes from shown to hidden.
    if (node.HasFlag(NodeFlag::Hidden)) return;
    if (Agent_Z* agent = node.GetAgent().Get()) {
        agent->Send(msg_hidden, agent);
        if (IT_Carrying* load = AgentCast<IT_Carrying>(agent)) load->StopCarryObject(false, false);
    }
    node.Hide(false);
}

void UnHideNode(Node_Z& node) {
    if (!node.HasFlag(NodeFlag::Hidden) || IsGone(node)) return;
    if (Agent_Z* agent = node.GetAgent().Get()) agent->Send(msg_shown, agent);
    node.UnHide(false);
}

/// Whether the node's animation plays only once and has ended.
bool RestsAtItsEnd(const Node_Z& node) {
    const AnimFrame_Z* animation = AnimationOf(&node);
    return animation && animation->HasFlag(AnimFrameFlag::Once) && animation->HasFlag(AnimFrameFlag::Ended) &&
           animation->GetTime() >= animation->GetDuration();
}

void Rewind(const Node_Z& node) {
    if (ObjectMove_Z* mover = MovingAgent_Z::MoverOf(node.GetAgent().Get())) mover->Reset();
    if (AnimFrame_Z* animation = AnimationOf(&node)) animation->ResetAnim();
}

} // namespace

// Both parts are needed: in UNHIDE_M_WON, M_WON may stand anywhere, but UNHIDE_ must be at the
// start. M_WON alone gives null. ParseRule relies on this when it uses the result of FindAction
// unchecked.
const ConditionWord* ConditionWord::Find(const char* keyword) {
    const auto isIn = [&](const ConditionWord& known) { return std::strstr(keyword, known.word) != nullptr; };
    const auto* found = std::ranges::find_if(Conditions, isIn);
    return found == std::end(Conditions) || !FindAction(keyword) ? nullptr : found;
}

std::span<const ConditionWord> ConditionWord::GetAll() { return Conditions; }

void ConditionObj::TellWords(WordList_G& words) { words.Add(ObjectWords); }

bool ConditionObj::IsOne(const Node_Z& node) { return Says(&node, ObjectWords["CONDITION_OBJECT"]); }

const MissionDef_G* ConditionObj::GetMission(const char* word, const Node_Z& asker) {
    if (ScriptMgr().GetNbLevels() == 0) return nullptr; // a script without levels has no missions, either
    // In #SHED#MISSION_RACE1, `second` is the # at index 5, so 5 - 0 - 1 = 4 characters from index
    // 1 give the level SHED, and the mission's name starts at index 6. Without a second #, the
    // whole word is the mission's name.
    const char* second = *word == '#' ? strchr(word + 1, '#') : nullptr;
    String_Z<64> level;
    if (second) level.Sprintf("%.*s", s32(second - word - 1), word + 1);
    const MissionDef_G* mission = ScriptMgr().GetMission(second ? level.Get() : nullptr, second ? second + 1 : word);
    if (!mission) LogLine("Mission inconnue dans un IT_Condition : %s (%s)", word, asker.GetDebugName());
    return mission;
}

void ConditionObj::ParseUserDef(Node_Z& owner) {
    node = Node_ZHdl(owner.GetHandle());
    // Lines without a known keyword, such as CONDITION_OBJECT itself, have no effect in ParseRule.
    // Once MaxRules rules are stored, further ones are dropped silently, but the flags are still
    // read.
    for (const EditorLine& line : EditorLines(owner.GetUserDefine())) {
        if (line.Is(ObjectWords["HIDEBYRTC"]))
            hiddenByCutscenes = true;
        else if (line.Is(ObjectWords["DEFAULTHIDE"]))
            hiddenByDefault = true;
        else if (line.Is(ObjectWords["DONTHIDEUNHIDE"]))
            keepsVisibility = true;
        else if (rules.GetSize() < MaxRules)
            ParseRule(line, owner);
    }
    // Has to wait for the end of the loop, because DONTHIDEUNHIDE may stand below DEFAULTHIDE.
    if (hiddenByDefault && !keepsVisibility) HideNode(owner);
}

void ConditionObj::ParseRule(const EditorLine& line, const Node_Z& owner) {
    const ConditionWord* condition = ConditionWord::Find(line.Word(0));
    if (!condition) return;

    Rule rule;
    rule.holds = condition->holds;
    rule.action = FindAction(line.Word(0))->action;
    if (!ReadSubject(rule, condition->about, line.Word(1), owner)) return;
    if (rule.action == Rule::Action::Teleport) {
        rule.target = GetNodeByName(line.Word(2), owner);
        if (!rule.target.IsValid()) return;
    }
    if (condition->about == About::Cutscene) hasCutsceneRule = true;
    rules.Add(rule);
}

void ConditionObj::CheckConditions(const Facts& facts, bool isWatching) {
    Node_Z* owner = node.Get();
    if (paused || !owner) return;
    const bool waits = isWatching && !hasCutsceneRule; // only reacts to events, and stays hidden or visible
    bool hidden = hiddenByDefault;
    const Node_Z* target = nullptr;
    for (Rule& rule : rules) {
        if (waits && facts.event == ConditionEvent::None) break;
        // Replaces what earlier rules decided, and later rules can still change it. If the other
        // node no longer exists, the result so far stays.
        if (const Node_Z* copied = rule.copied.Get()) hidden = copied->HasFlag(NodeFlag::Hidden);
        // Stored before the `continue`, so that a rule that stops holding counts as new when it
        // holds again. Rules after a STOP_ that holds aren't reached and keep their old `held`.
        const bool held = std::exchange(rule.held, rule.holds(rule, facts));
        if (!rule.held) continue;
        // Tested outside the switch, where `break` would leave only the switch. What the rules
        // before it decided is still applied.
        if (rule.action == Rule::Action::Stop) break;
        switch (rule.action) {
        case Rule::Action::Teleport: target = rule.target.Get(); break;
        case Rule::Action::Reset: Rewind(*owner); break;
        case Rule::Action::StartAnim:
            // A condition that has just begun to hold starts the animation even if it had ended.
            // If it held before, an animation that plays once and has ended stays at its end
            // instead of starting again at each check.
            if (!held || !RestsAtItsEnd(*owner)) StartAnimationOf(owner);
            break;
        default: hidden = rule.action == Rule::Action::Hide;
        }
    }

    // The last teleport that holds wins. It is repeated at each check for as long as its condition
    // holds.
    if (target) {
        owner->SetFromWorldTransRot(target->GetWorldTranslation(), target->GetWorldRotation());
        owner->Changed();
    }
    // Reading the present state back means that nothing is shown or hidden below, unless the next
    // line decides otherwise. While `waits`, an event can therefore still move or animate the
    // node.
    if (keepsVisibility || waits) hidden = owner->HasFlag(NodeFlag::Hidden);
    // Comes last, so HIDEBYRTC hides the node even if its text has DONTHIDEUNHIDE.
    if (isWatching && hiddenByCutscenes) hidden = true;
    hidden ? HideNode(*owner) : UnHideNode(*owner);
}
