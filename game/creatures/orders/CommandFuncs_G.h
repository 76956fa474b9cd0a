/// The orders that a creature follows instead of a controller: one function for each CommandType.
///
/// - The function of the current order is called once per frame, and fills the pad. The states then move the creature.
/// - In the order's first frame, `NewCommand` is set. The order's variables are those in CreatureOrders, and its own
///   fields.
/// - The function answers true when it has changed `CurrentCommand`; the next order then runs in the same frame. Most
///   orders never end.
/// - The orders of most enemies only steer and perceive. Noticing and attacking are states (states/enemy). An enemy
///   that notices the hero gets its attack order instead.
/// - An order does the setup of its first frame before it calls ComputeEnemy, which may make it skip the rest of the
///   frame.
#pragma once

#include "PCom_Z.h"
#include "PCommand_Z.h"

class CreaturesMove_G;
class Spline_Z;

using CommandFunc = bool(CreaturesMove_G* c, f32 dt, PCommand_Z& pad, PCom_Z& order);

/// Calls the function of the order's type.
CommandFunc RunCommand;

// GotoCommands_G.cpp
CommandFunc GotoAbsPos, GotoRelDir, GotoNode, AvoidNode;
// SplineCommands_G.cpp
CommandFunc FollowSpline, FollowSplineConstraint, ChaseOnSpline, RespawnOnSpline;
// Patrols_G.cpp
CommandFunc GoRound, GoLine, GoSquare, DontMove, StayAttack, Chase, Hide;
// GuardCommands_G.cpp
CommandFunc WanderingSpline, ThrowingGuard;
// Thief_G.cpp, Trap_G.cpp, RaceRaft_G.cpp
CommandFunc Thief, Tapette, RaceRaft;

// ---- What they share
/// Ends the current order. Always true, so that the order can return it.
bool NextCommand(CreaturesMove_G* c);
/// Sets `CommandNode` to the order's node. If there is none, the log says so once.
void FindCommandNode(CreaturesMove_G* c, PCom_Z& order);
/// Logs a fault of an order, but only the first one. Names the creature's dummy if it has one.
void ReportOrder(const CreaturesMove_G* c, PCom_Z& order, const char* fault);
/// Sets the stick and the wanted move to the horizontal part of `direction`, times `speed`.
void ManageJoystick(PCommand_Z& pad, const Vec3f& direction, f32 speed);
/// An arrival radius with which a creature never arrives: it keeps steering to the point. Any value below 0 does this.
constexpr f32 NeverArrives = -10;
/// How near a creature must come to the end of a spline to count as arrived. It steers to a point on the spline that is
/// `carrot` units ahead of it.
inline f32 ArrivalRadiusFor(f32 carrot) { return Clamp(0.5f * carrot, 0.1f, 1.0f); }
/// Steers to the order's `pos`, pushing the stick at least a tenth of the way. False once it is within the order's
/// radius.
bool SteerToPos(const CreaturesMove_G* c, PCommand_Z& pad, const PCom_Z& order);
/// Whether a creature decides anything in this frame: only those nearest to the hero do.
bool ComputeEnemy(const CreaturesMove_G* c);
/// Sets CreatureEvent::SeesHero when an enemy perceives the hero, or a thing in the volume that it watches.
void EnemyPerception(CreaturesMove_G* c);
/// The direction that a node faces in the world; it may point up or down.
Vec3f FrontOf(const Node_Z& node);
/// Null when the node is gone, or has no spline to walk along.
const Spline_Z* SplineOf(const Node_Z* node);
/// The place on the node's spline that is nearest to a point of the world: 0 is the spline's start, 1 its end.
f32 NearestRatio(const Spline_Z& spline, Node_Z& node, const Vec3f& point);
