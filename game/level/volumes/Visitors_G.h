/// Helpers with which volumes find out who a visitor is. The visitor's mover informs the volumes that it touches.
#pragma once

#include "Flags_G.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include <algorithm>

inline bool IsOfKind(const Agent_ZHdl& agent, u32 kinds) { return agent.IsValid() && agent.Get()->IsKind(kinds); }

// Both answer null when the agent isn't a player.
inline Player_G* PlayerOf(const Agent_ZHdl& agent) { return AgentCast<Player_G>(agent.Get()); }

inline PlayerMove_G* PlayerMoveOf(const Agent_ZHdl& agent) {
    const Player_G* player = PlayerOf(agent);
    return player ? player->GetPlayerMove() : nullptr;
}

/// Whether the agent is in the volume, according to its mover. A volume needs this after a reset: its visitors were
/// reset before it, and don't inform it again.
inline bool IsVisitorOf(const Agent_ZHdl& agent, const Node_ZHdl& volume) {
    ObjectMove_Z* mover = MovingAgent_Z::MoverOf(agent.Get());
    return mover && std::ranges::find(mover->GetVolumeMemory(), volume) != mover->GetVolumeMemory().end();
}

inline CreaturesMove_G* CreatureMoveOf(const Agent_ZHdl& agent) {
    const Creatures_G* creature = AgentCast<Creatures_G>(agent.Get());
    return creature ? creature->GetMover() : nullptr;
}
