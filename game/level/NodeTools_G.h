/// Small questions about the nodes of a level and the agents that stand for them. Null is a fair thing to ask about.
#pragma once

#include "Agent_Z.h"
#include "Node_Z.h"

class AnimFrame_Z;

inline Node_Z* NodeOf(const Agent_Z* agent) { return agent ? agent->GetNode().Get() : nullptr; }
/// In the world. It must have its node.
inline Vec3f PlaceOf(const Agent_Z& agent) { return NodeOf(&agent)->GetWorldTranslation(); }
inline bool IsShown(const Node_Z* node) { return node && !node->HasFlag(NodeFlag::Hidden); }
/// Whether it stands for a node that isn't hidden.
inline bool IsShown(const Agent_Z* agent) { return IsShown(NodeOf(agent)); }

/// Its colour and its flags; null when it has none.
inline ObjectDatas_Z* LookOf(const Node_Z* node) { return node ? node->GetObjectDatas() : nullptr; }
/// Of the object that it shows: characters, enemies and things are called like their models. Null without one.
Name_Z ModelOf(const Node_Z* node);
/// The level's animation that moves it; null when there is none.
AnimFrame_Z* AnimationOf(const Node_Z* node);
/// From its beginning, if it has one.
void StartAnimationOf(const Node_Z* node);
