// A creature's orders.
#include "CommandFuncs_G.h"
#include "CreaturesMove_G.h"

#include <cstdio>

// Tries the current order, and tries again with whatever order is then current as long as
// RunCommand answers true. With two orders, `left` runs from 2 to 0, which allows three tries.
bool CreaturesMove_G::GetMachineCommand(f32 dt, PCommand_Z& command) {
    // Limits the number of orders that are tried: if all of them ended at once, the loop would never stop.
    for (s32 left = CommandStack.GetSize(); left >= 0; --left) {
        if (CurrentCommand >= CommandStack.GetSize()) return false;
        // An order is new when its index differs from the one that ran last. An order that goes on
        // running keeps its index, and so its time.
        NewCommand = std::exchange(LastRunCommand, CurrentCommand) != CurrentCommand;
        if (NewCommand) TimeInCommand = 0;
        if (RunCommand(this, dt, command, CommandStack[CurrentCommand])) continue;
        TimeInCommand += dt;
        break;
    }
    return true;
}

// Once the last order has ended, CurrentCommand is past the end of the stack, and the type is
// None.
CommandType CreaturesMove_G::GetCommandType() const {
    return CurrentCommand < CommandStack.GetSize() ? CommandStack[CurrentCommand].type : CommandType::None;
}

void CreaturesMove_G::ResetCommandStack() {
    CommandStack.Empty();
    ReStartCommandStack();
}

// Keeps the orders and goes back to the first. No order has the index -1, so the first one counts
// as new even if it was just running.
void CreaturesMove_G::ReStartCommandStack() {
    CurrentCommand = 0;
    LastRunCommand = -1;
}

void CreaturesMove_G::PCom_AddCommand(bool reset, const PCom_Z& order) {
    if (reset) ResetCommandStack();
    // All orders have ended, so the added one becomes the current one: after two orders, it gets
    // index 2, where CurrentCommand already is. It has to start as new.
    if (CurrentCommand == CommandStack.GetSize()) LastRunCommand = -1;
    CommandStack.Add(order);
}

// Works on its own copy of the order. A name that is too long is cut to fit, and still ends with a
// zero.
static PCom_Z OrderAbout(const char* name, PCom_Z order) {
    std::snprintf(order.name, sizeof order.name, "%s", name);
    return order;
}

// The waiting time travels in the order's `speed` field.
void CreaturesMove_G::PCom_WAITFOR(bool reset, f32 seconds) {
    PCom_AddCommand(reset, {.type = CommandType::WaitFor, .speed = seconds});
}

void CreaturesMove_G::PCom_RESTART(bool reset) { PCom_AddCommand(reset, {.type = CommandType::Restart}); }

void CreaturesMove_G::PCom_GOTOABSPOS(bool reset, const Vec3f& point, f32 pace, f32 radius) {
    PCom_AddCommand(reset, {.type = CommandType::GotoAbsPos, .pos = point, .speed = pace, .radius = radius});
}

void CreaturesMove_G::PCom_GOTONODE(bool reset, const char* name, f32 pace, f32 radius) {
    PCom_AddCommand(reset, OrderAbout(name, {.type = CommandType::GotoNode, .speed = pace, .radius = radius}));
}

// `radius` holds the distance for fleeing, and `param` the one for herding.
void CreaturesMove_G::PCom_AVOIDNODE(bool reset, const char* name, f32 pace, f32 fleeRadius, f32 herdRadius) {
    PCom_AddCommand(
        reset,
        OrderAbout(name, {.type = CommandType::AvoidNode, .speed = pace, .radius = fleeRadius, .param = herdRadius}));
}

// The jitter is stored as the order's `radius`.
void CreaturesMove_G::PCom_FOLLOWSPLINE(bool reset, const char* name, f32 pace, f32 jitter) {
    PCom_AddCommand(reset, OrderAbout(name, {.type = CommandType::FollowSpline, .speed = pace, .radius = jitter}));
}

void CreaturesMove_G::PCom_FS_CONST(bool reset, const char* name, f32 pace, f32 jitter) {
    PCom_AddCommand(reset,
                    OrderAbout(name, {.type = CommandType::FollowSplineConstraint, .speed = pace, .radius = jitter}));
}

void CreaturesMove_G::PCom_RaceRaft(bool reset) { PCom_AddCommand(reset, {.type = CommandType::RaceRaft}); }
