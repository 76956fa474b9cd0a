/*
 * Carries out a creature's current order by finding its type in a table and calling the function
 * in that row. The simplest orders are defined here, beside helpers that the other orders share.
 * Their state lives in the creature and in the order itself: the index of the current order, the
 * node it refers to, and whether a fault was already logged.
 */
#include "CommandFuncs_G.h"
#include "CreaturesMove_G.h"
#include "Creatures_G.h"
#include "DebugSwitches_G.h"
#include "EnemyGenerator_G.h"
#include "Log_Z.h"
#include "MotionTools_G.h"
#include "World_Z.h"

namespace {

// The comparison is strict: with a `speed` of 2, the order still holds at exactly 2 seconds. Until
// then, && keeps NextCommand from being called.
bool WaitFor(CreaturesMove_G* c, f32, PCommand_Z&, PCom_Z& order) {
    return c->TimeInCommand > order.speed && NextCommand(c);
}

bool Restart(CreaturesMove_G* c, f32, PCommand_Z&, PCom_Z&) {
    c->ReStartCommandStack();
    return true;
}

bool DoNothing(CreaturesMove_G*, f32, PCommand_Z&, PCom_Z&) { return false; }

struct CommandRow {
    CommandType type;
    CommandFunc* function;
};

// Searched by type, so the rows may stand in any order.
constexpr CommandRow CommandFuncs[] = {
    {CommandType::GotoAbsPos, GotoAbsPos},
    {CommandType::GotoRelDir, GotoRelDir},
    {CommandType::GotoNode, GotoNode},
    {CommandType::WaitFor, WaitFor},
    {CommandType::Say, DoNothing},
    {CommandType::Restart, Restart},
    {CommandType::AvoidNode, AvoidNode},
    {CommandType::FollowSpline, FollowSpline},
    {CommandType::FollowSplineConstraint, FollowSplineConstraint},
    {CommandType::GoRound, GoRound},
    {CommandType::GoLine, GoLine},
    {CommandType::GoSquare, GoSquare},
    {CommandType::DontMove, DontMove},
    {CommandType::DoNothing, DoNothing},
    {CommandType::StayAttack, StayAttack},
    {CommandType::Chase, Chase},
    {CommandType::ChaseOnSpline, ChaseOnSpline},
    {CommandType::Hide, Hide},
    {CommandType::Thief, Thief},
    {CommandType::RaceRaft, RaceRaft},
    {CommandType::WanderingSpline, WanderingSpline},
    {CommandType::ThrowingGuard, ThrowingGuard},
    {CommandType::RespawnOnSpline, RespawnOnSpline},
    {CommandType::Tapette, Tapette},
};

} // namespace

bool RunCommand(CreaturesMove_G* c, f32 dt, PCommand_Z& pad, PCom_Z& order) {
    for (const CommandRow& row : CommandFuncs)
        if (row.type == order.type) return row.function(c, dt, pad, order);
    // A type without a row, such as None, leaves the pad untouched and the order current.
    return false;
}

bool NextCommand(CreaturesMove_G* c) {
    ++c->CurrentCommand;
    return true;
}

void FindCommandNode(CreaturesMove_G* c, PCom_Z& order) {
    const World_Z* world = c->GetWorld();
    // A valid handle wins over the name. Without a world, the invalid handle is kept, and the next
    // line reports it.
    c->CommandNode = order.node.IsValid() || !world ? order.node : world->GetNodeByName(Name_Z(order.name));
    if (!c->CommandNode.IsValid()) ReportOrder(c, order, "isn't a node");
}

void ReportOrder(const CreaturesMove_G* c, PCom_Z& order, const char* fault) {
    if (std::exchange(order.reported, true)) return;
    const EnemyGenerator_G* generator = EnemyGenerator();
    const EnemyDummyGen* dummy = generator ? generator->GetDummyForAgent(*c->Agent) : nullptr;
    const Node_Z* place = dummy && dummy->GetNode().IsValid() ? dummy->GetNode().Get() : c->Node;
    LogLine("Node %s: %s %s", place->GetDebugName(), order.name, fault);
}

bool ComputeEnemy(const CreaturesMove_G* c) {
    constexpr s32 MaxThinking = 12;
    // While the debug switch is on, this is false however near the hero is.
    return !gDebug.FreezeTheCons && PST_TOOLS_IsCloseEnemyNb(c, MaxThinking);
}

Vec3f FrontOf(const Node_Z& node) { return node.GetWorldRotation() * VEC3F_FRONT; }
