/// Small questions about worlds, splines, nodes and animations that several parts of the game ask.
#pragma once

#include "Handle_Z.h"
#include "Math_Z.h"
#include "Name_Z.h"

class Agent_Z;
class AnimatedAgent_Z;
class Game_Z;
class Lod_Z;
class Node_Z;
class Spline_Z;

/// The game that runs on the world of that name; null when there is none.
Game_Z* FindGameOnWorld(const char* world);
/// Whether a part of the level that is played is on its way in.
bool IsStreamActive();

/// Where the track leads at that ratio; of length 1 unless it stands still there. In the world when it has a node.
Vec3f EXT_GetTangentFromSpline(const Spline_Z& spline, f32 ratio, const Handle_Z<Node_Z>& node = {});
/// The corners of a sign, from its spheres; false when one is missing.
bool GetHUDSpheresFromLod(const Lod_Z& sign, Vec3f& topLeft, Vec3f& topRight, Vec3f& bottomLeft);
/// Whether the node's object is named like a clone of that class.
bool IsCloned(const Node_Z* node, const Name_Z& base);
/// Blends the node's light towards that of a light volume, as `dt` seconds do; false when it keeps its own.
bool EXT_SetVolumeLight(Node_Z& node, const Agent_Z& volume, f32 dt);

/// Seconds until an animation reaches the action key on that bone, at the speed at which the agent plays; -1 when it
/// never does.
f32 GetAnimationActionTime(const AnimatedAgent_Z& agent, s32 animation, s32 bone);
/// The share that is played of what follows the action key in the current animation; -1 before the key.
/// Nobody asks today.
f32 GetPercentAfterAction(const AnimatedAgent_Z& agent, s32 animation, s32 bone);
