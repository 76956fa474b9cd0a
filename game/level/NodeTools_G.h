/// Small helpers for the nodes and agents of a level. The pointers can be null.
#pragma once

#include "Agent_Z.h"
#include "Node_Z.h"

class AnimFrame_Z;

inline Node_Z* NodeOf(const Agent_Z* agent) { return agent ? agent->GetNode().Get() : nullptr; }
/// The agent's position in the world. The agent must have a node.
inline Vec3f PlaceOf(const Agent_Z& agent) { return NodeOf(&agent)->GetWorldTranslation(); }
inline bool IsShown(const Node_Z* node) { return node && !node->HasFlag(NodeFlag::Hidden); }
/// Whether the agent has a node that isn't hidden.
inline bool IsShown(const Agent_Z* agent) { return IsShown(NodeOf(agent)); }

/// The node's own colour and flags; null when it has none.
inline ObjectDatas_Z* LookOf(const Node_Z* node) { return node ? node->GetObjectDatas() : nullptr; }
/// The name of the object that the node shows. For characters, enemies and things, this is the name of their model. A
/// null name when there is no object.
Name_Z ModelOf(const Node_Z* node);
/// The level's animation of the node; null when there is none.
AnimFrame_Z* AnimationOf(const Node_Z* node);
/// Starts the level's animation of the node. Does nothing when there is none, or when it can't start, for example
/// because it is running.
void StartAnimationOf(const Node_Z* node);
