/// What several kinds of things ask about their nodes and their game.
#pragma once

#include "Agent_Z.h"

class CreaturesMove_G;

inline bool IsShown(const Node_Z* node) { return node && !node->HasFlag(NodeFlag::Hidden); }

/// Null when the game has none.
CreaturesMove_G* FirstPlayerOf(const Game_Z& game);

/// The first player of the game that these agents are in; null when none of them is in one.
template <class Agents>
CreaturesMove_G* FirstPlayerAmong(const Agents& agents) {
    for (const Agent_Z* agent : agents)
        if (const Game_Z* game = agent->GetGame().Get()) return FirstPlayerOf(*game);
    return nullptr;
}
