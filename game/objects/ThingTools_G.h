/// Functions that several kinds of things use.
#pragma once

#include "Agent_Z.h"
#include "InstanceList.h"
#include "NodeTools_G.h"

class PlayerMove_G;
class UserDefine_Z;
class WordList_G;

/// Plays an effect from its start. Without `place`, the effect follows the node.
void PlayEffectOn(Node_Z* node, const Name_Z& effect, const Vec3f* place = nullptr);

/// Whether the thing was taken, or broken so that it is gone. Until it is reset, nothing may show it again.
bool IsGone(const Node_Z& thing);

/// Detaches the things that lie on this one: each gets its original parent back. They don't move.
void ClearOff(const Node_Z& thing);

/// Makes the node stand out while the hero sniffs, if its text says VISION.
void MarkForVision(Node_Z& node, const UserDefine_Z* text);
void TellVisionWords(WordList_G& words);

/// How a thing that can be broken or carried attracts attention: it grows brighter and darker, at a pace of its own.
struct Pulse_G {
    static Pulse_G AtRandom();
    f32 GetAngle(f32 time) const { return speed * time + phase; }

    f32 phase = 0, speed = 0; ///< radians; radians a second
};

/// The agent nearest to `point`, of those that have a node. Null when none has.
template <class Agent>
Agent* NearestOf(const InstanceList<Agent>& agents, const Vec3f& point) {
    Agent* nearest = nullptr;
    f32 least = 0;
    for (Agent* agent : agents) {
        const Node_Z* node = agent->GetNode().Get();
        if (!node) continue;
        const f32 distance2 = (node->GetWorldTranslation() - point).GetNorm2();
        if (nearest && distance2 >= least) continue;
        nearest = agent;
        least = distance2;
    }
    return nearest;
}

/// The mover of the game's first player; null when there is none.
PlayerMove_G* FirstPlayerOf(const Game_Z& game);

/// The first player of the game that these agents are in; null when none of them is in one.
template <class Agents>
PlayerMove_G* FirstPlayerAmong(const Agents& agents) {
    for (const Agent_Z* agent : agents)
        if (const Game_Z* game = agent->GetGame().Get()) return FirstPlayerOf(*game);
    return nullptr;
}
