/// The shed with Nib in it, for tests of things such as glows, vases and springs.
#pragma once

#include "ClassManager_Z.h"
#include "NibPlay.h"
#include "Records.h"
#include "Restage.h"
#include "Strip.h"
#include "TextWriter.h"
#include "ThingTools_G.h"
#include "UserDefine_Z.h"

template <class Agent>
Agent& AgentOn(const char* node) {
    return *AgentCast<Agent>(FindNode(node)->GetAgent().Get());
}

/// Gives the node another text, and a new agent that has read it.
template <class Agent>
Agent& Rewritten(const char* name, const std::string& text) {
    Handle_Z<UserDefine_Z> record(gData.ClassMgr->NewObject("UserDefine_Z"));
    LoadRecord(*record.Get(), TextWriter{text});

    Node_Z& node = *FindNode(name);
    node.SetUserDefine(record.Get());
    Game_Z& game = *node.GetAgent().Get()->GetGame().Get();
    game.UnRegisterFromGame(node.GetAgent());
    game.CreateAgentForNode(&node);
    node.GetAgent().Get()->RegisterWithGame(Game_ZHdl(game.GetHandle()));
    return AgentOn<Agent>(name);
}

inline bool Shows(const char* node) { return IsShown(FindNode(node)); }
inline Color ColorOf(const char* node) { return FindNode(node)->GetObjectDatas()->GetDfltColor(); }

inline auto IsGone(const char* node) {
    return [=] { return !Shows(node); };
}

struct ShedPlay : NibPlay {
    ShedPlay() : NibPlay("SHED") {}

    /// Puts Nib `distance` in front of the node. He looks at it, and at the left wall behind it.
    void BeginBefore(const char* node, f32 distance) { Begin(Place(node) + Vec3f(-distance, 0, 0), {1, 0, 0}); }
};
