/// Changes things in the current level: their texts, positions and agents.
#pragma once

#include "EditorText_G.h"
#include "Game_Z.h"
#include "Hero.h"
#include "Player_G.h"
#include "Records.h"
#include "SampleDisc.h"
#include "TextWriter.h"
#include "UserDefine_Z.h"
#include <gtest/gtest.h>

inline bool IsHidden(const char* node) { return FindNode(node)->HasFlag(NodeFlag::Hidden); }

inline Game_ZHdl PlayedGame() { return MainPlayer()->GetGame(); }

/// Replaces the node's text; it must have one.
inline void Rewrite(const char* node, const std::string& text) {
    LoadRecord(*FindNode(node)->GetUserDefine(), TextWriter{text + ";"});
}

/// Replaces the text of the node's model, for all agents that are made from now on.
inline void RewriteModel(const char* node, const std::string& text) {
    LoadRecord(*const_cast<UserDefine_Z*>(GetObjectText(FindNode(node))), TextWriter{text + ";"});
}

/// Puts the node there, upright and facing along +Z.
inline void MoveNode(const char* name, const Place& place) {
    Node_Z& node = *FindNode(name);
    node.SetFromWorldTransRot(place.Where(), QUAT_NULL);
    node.Changed();
    node.Update();
}

/// Replaces the node's agent with a new one of that class.
template <class Agent>
Agent& Recast(const char* name, const char* cls = Agent::GetClass().name) {
    Node_Z* node = FindNode(name);
    PlayedGame().Get()->UnRegisterFromGame(node->GetAgent());
    node->SetAgent({});
    PlayedGame().Get()->CreateAgentForNode(node, Name_Z(cls));
    node->GetAgent().Get()->RegisterWithGame(PlayedGame());
    return *AgentCast<Agent>(node->GetAgent().Get());
}
