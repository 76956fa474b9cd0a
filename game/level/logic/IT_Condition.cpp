/*
 * Keeps the condition objects of a level and checks them all against the same facts.
 * SharedDataInit searches the nodes of the game and parses the text of each one that it adds.
 * CheckOneCondition then gathers the character and the cutscene once and passes them with the
 * event to each object, in the order in which they were found.
 */
#include "IT_Condition.h"
#include "EditorText_G.h"
#include "Game_Z.h"
#include "LevelWalk_G.h"
#include "NodeTools_G.h"
#include "Player_G.h"
#include "RtcScriptAgent_G.h"
#include "ScriptManager_G.h"
#include <algorithm>

IT_Condition& Conditions() { return ScriptMgr().GetConditions(); }

void IT_Condition::Init() {
    LevelService_G::Init();
    SetGroup(GroupDefault);
}

void IT_Condition::SharedDataInit(const Game_ZHdl& newGame) {
    game = newGame;
    const Node_Z* root = RootOf(game);
    if (!root) return;
    WalkBelow(*root, [this](Node_Z& node) {
        const auto isIts = [&](const ConditionObj& object) { return object.node.Get() == &node; };
        // Skips nodes that are already listed, so another call keeps their `paused` and `held` and
        // adds no second copy.
        if (!ConditionObj::IsOne(node) || std::ranges::any_of(objects, isIts)) return;
        if (const s32 index = objects.Add(ConditionObj()); index >= 0) objects[index].ParseUserDef(node);
    });
}

Name_Z IT_Condition::GetLastCutscene() const {
    const Game_Z* played = game.Get();
    // Without a game, `slot` starts at -1 and the loop is skipped. Slots may be empty, so the
    // highest one with an agent decides.
    for (s32 slot = played ? played->GetNbRtc() - 1 : -1; slot >= 0; --slot)
        if (const RtcAgent_Z* agent = played->GetRtc(slot).Get()) return agent->GetRtcName();
    return {};
}

void IT_Condition::CheckOneCondition(const ConditionSet& set) {
    if (objects.IsEmpty()) return;
    const bool isWatching = RtcScriptAgent_G::IsRtcReallyStarted && RtcScriptAgent_G::IsPlayingAMaxRtc();
    const Name_Z character = ModelOf(NodeOf(MainPlayer()));
    const ConditionMission::Facts facts = {set, character, isWatching ? GetLastCutscene() : Name_Z()};
    for (ConditionObj& object : objects) object.CheckConditions(facts, isWatching);
}

void IT_Condition::SetPaused(const Node_ZHdl& node, bool paused) {
    for (ConditionObj& object : objects)
        if (object.node == node) object.paused = paused;
}

const ConditionObj* IT_Condition::GetFirstUnhidedConditionName(const Name_Z& name) const {
    for (const ConditionObj& object : objects) {
        const Node_Z* node = object.node.Get();
        if (node && node->GetName() == name && !node->HasFlag(NodeFlag::Hidden)) return &object;
    }
    return nullptr;
}
