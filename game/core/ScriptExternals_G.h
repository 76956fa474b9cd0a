/// Small helpers for worlds, splines, nodes and animations that several parts of the game use.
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

/// The game whose world has that name; null when there is none.
Game_Z* FindGameOnWorld(const char* world);
/// Whether a part of the current level is being streamed in.
bool IsStreamActive();

/// The direction of the spline at `ratio` (0 to 1), as a unit vector; nearly 0 where several of its points coincide.
/// With a node it is in world coordinates.
Vec3f EXT_GetTangentFromSpline(const Spline_Z& spline, f32 ratio, const Handle_Z<Node_Z>& node = {});
/// The corners of a sign, from the collision spheres that mark them. False when one is missing.
bool GetHUDSpheresFromLod(const Lod_Z& sign, Vec3f& topLeft, Vec3f& topRight, Vec3f& bottomLeft);
/// Whether the name of the node's object says that it is a clone of that class.
bool IsCloned(const Node_Z* node, const Name_Z& base);
/// Blends the light of a node towards that of a light volume, by as much as `dt` seconds allow. False when the node has
/// no light data of its own.
bool EXT_SetVolumeLight(Node_Z& node, const Agent_Z& volume, f32 dt);

/// How many seconds after its start the animation reaches its action key, at the agent's current playing speed. The key
/// may be on that bone or on one that is listed after it. Below 0 when there is no such key.
f32 GetAnimationActionTime(const AnimatedAgent_Z& agent, s32 animation, s32 bone);
/// How much has been played of the part after the action key, from 0 to 1; -1 before the key. Not used at present.
f32 GetPercentAfterAction(const AnimatedAgent_Z& agent, s32 animation, s32 bone);
