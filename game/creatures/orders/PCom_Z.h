/// One order on a creature's command stack. The current order fills the virtual pad instead of a controller.
#pragma once

#include "Handle_Z.h"
#include "Math_Z.h"

class Node_Z;

/// The types of orders. CommandFuncs_G.cpp has a row for each.
enum class CommandType : s32 {
    None = -1,
    GotoAbsPos,
    GotoRelDir, ///< `pos` is a direction
    GotoNode,
    WaitFor,
    Say,                    ///< does the same as DoNothing: it can't speak yet
    Restart,                ///< begins again with the creature's first order
    AvoidNode,              ///< flees from a node within `radius`; keeps within `param` / 2 of its herd
    FollowSpline,           ///< loosely, to its end; it strays by `radius`
    FollowSplineConstraint, ///< closely, lap after lap
    GoRound,                ///< these three patrol in a circle, a line or a square; `param` is half its size
    GoLine,
    GoSquare,
    DontMove, ///< stands and looks out for the hero
    DoNothing,
    StayAttack, ///< for an enemy that has noticed the hero: keeps watching him, but doesn't chase him
    Chase,
    ChaseOnSpline, ///< follows a spline, at the hero's pace
    Hide,          ///< lies still, and snatches what the hero carries
    Thief,
    RaceRaft,        ///< paddles around the course of a race
    WanderingSpline, ///< walks along the level's wandering paths
    ThrowingGuard,
    RespawnOnSpline, ///< comes in along a spline, then patrols
    Tapette,         ///< the creature is a trap, and snaps at whoever steps on it
};

struct PCom_Z {
    CommandType type = CommandType::None;
    char name[32] = {};      ///< of a node or a spline
    Vec3f pos = VEC3F_NULL;  ///< where to go
    f32 speed = 0;           ///< how far it pushes the stick: 1 is all the way; for WaitFor: how many seconds it waits
    f32 radius = 0;          ///< how near it must come to arrive; below 0: never. Some types use it differently
    f32 param = 0;           ///< depends on the type
    Handle_Z<Node_Z> node{}; ///< used instead of the name, if set
    bool reported = false;   ///< the log has already named what is wrong with the order
};
