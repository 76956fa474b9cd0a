/// The orders that a creature follows in the place of a controller: one function for each CommandType.
///
/// - It is called once per frame while its order is the current one, and writes the pad.
/// - It moves nobody: the states do.
/// - `NewCommand` is set in its first frame; its notes are the creature's (CreatureOrders) and the order's own fields.
/// - It answers true when it has moved `CurrentCommand` on; the next order then runs in the same frame. Most never end.
/// - Enemies' orders only steer and perceive. Noticing and attacking are states, which swap the orders (states/enemy).
/// - What an order sets up in its first frame comes before ComputeEnemy: there is no second first frame.
#pragma once

#include "PCom_Z.h"
#include "PCommand_Z.h"

class CreaturesMove_G;
class Spline_Z;

using CommandFunc = bool(CreaturesMove_G* c, f32 dt, PCommand_Z& pad, PCom_Z& order);

/// The function of the order's type.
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
/// Ends the current order; true, for it to return.
bool NextCommand(CreaturesMove_G* c);
/// Sets `CommandNode` to the order's node; the log hears once of one that isn't there.
void FindCommandNode(CreaturesMove_G* c, PCom_Z& order);
/// One line in the log for each order, which names the creature's dummy if it has one.
void ReportOrder(const CreaturesMove_G* c, PCom_Z& order, const char* fault);
/// Stick and wanted move: the level part of `direction`, times `speed`.
void ManageJoystick(PCommand_Z& pad, const Vec3f& direction, f32 speed);
/// A radius for an order's point that is only on the way.
constexpr f32 NeverArrives = -10;
/// Who steers to a point so far ahead on a spline has reached its end within this radius.
inline f32 ArrivalRadiusFor(f32 carrot) { return Clamp(0.5f * carrot, 0.1f, 1.0f); }
/// Steers to the order's `pos`, at a tenth of the stick at least. False once it is within the order's radius.
bool SteerToPos(const CreaturesMove_G* c, PCommand_Z& pad, const PCom_Z& order);
/// Whether it decides anything in this frame: only those nearest to the hero do.
bool ComputeEnemy(const CreaturesMove_G* c);
/// Sets CreatureEvent::SeesHero when an enemy perceives him.
void EnemyPerception(CreaturesMove_G* c);
/// Of its node, in the world; not levelled.
Vec3f FrontOf(const Node_Z& node);
/// Null when the node is gone, or shows nothing that one could walk along.
const Spline_Z* SplineOf(const Node_Z* node);
/// Of all the spline that the node shows, the ratio nearest to a point of the world.
f32 NearestRatio(const Spline_Z& spline, Node_Z& node, const Vec3f& point);
