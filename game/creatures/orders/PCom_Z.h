/// One order on a creature's command stack. The running order fills its virtual pad in the place of a controller.
#pragma once

#include "Handle_Z.h"
#include "Math_Z.h"

class Node_Z;

enum class CommandType : s32 {
    None = -1,
    GotoAbsPos,
    GotoRelDir,
    GotoNode,
    WaitFor,
    Say,
    Restart,
    AvoidNode,
    FollowSpline,
    FollowSplineConstraint,
    GoRound,
    GoLine,
    GoSquare,
    DontMove,
    DoNothing,
    StayAttack,
    Chase,
    ChaseOnSpline,
    Hide,
    Thief,
    RaceRaft,
    WanderingSpline,
    ThrowingGuard,
    RespawnOnSpline,
    Tapette,
};

struct PCom_Z {
    CommandType type = CommandType::None;
    char name[32] = {};      ///< of a node or a spline
    Vec3f pos = VEC3F_NULL;  ///< where to go
    f32 speed = 0;           ///< 1 is a full stick; for WaitFor, seconds
    f32 radius = 0;          ///< within which it has arrived; negative: never
    f32 param = 0;           ///< by type
    Handle_Z<Node_Z> node{}; ///< holds over the name
    bool reported = false;   ///< the log has been told that there is no such node
};
