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
/// Finds three corners of the frame for the text on a sign in the level. Collision spheres with the names HUD_TL,
/// HUD_TR and HUD_BL mark them. False when one is missing.
bool GetHUDSpheresFromLod(const Lod_Z& sign, Vec3f& topLeft, Vec3f& topRight, Vec3f& bottomLeft);
/// Whether the name of the node's object says that it is a clone of that class.
bool IsCloned(const Node_Z* node, const Name_Z& base);
/// Blends the light of a node towards that of a light volume, by as much as `dt` seconds allow. False when the node has
/// no light data of its own.
bool EXT_SetVolumeLight(Node_Z& node, const Agent_Z& volume, f32 dt);

/// The time of an animation's action, for example when a springboard throws the hero: in seconds from the start of the
/// animation, at the agent's current playing speed. A TrackMessage::Action marks it; the search for this message starts
/// at `bone`. Below 0 when there is none.
f32 GetAnimationActionTime(const AnimatedAgent_Z& agent, s32 animation, s32 bone);
/// How far the animation has got from its action (0) to its end (1); -1 before the action. Not used at present.
f32 GetPercentAfterAction(const AnimatedAgent_Z& agent, s32 animation, s32 bone);
