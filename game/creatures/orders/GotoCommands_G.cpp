// Orders that take a creature to a point or a node, or away from one.
#include "CommandFuncs_G.h"
#include "CreaturesMove_G.h"
#include "Creatures_G.h"
#include "Vectors_G.h"

namespace {

constexpr f32 SlowestPace = 0.1f; // the stick is pushed at least this far; 1 is a full push

f32 PaceOf(const PCom_Z& order) { return Max(order.speed, SlowestPace); }

/// The creature that the node belongs to; null when there is none.
const CreaturesMove_G* CreatureOn(const Node_Z& node) {
    const Creatures_G* creature = AgentOf<Creatures_G>(&node);
    return creature ? creature->GetMover() : nullptr;
}

/// The direction in which to flee: mostly the direction that the threat faces. The creature's refuge is the point
/// `radius` ahead of the threat. While the creature is far from its refuge, it also turns a little towards it.
Vec3f FleeDirection(const Vec3f& position, const Node_Z& threat, f32 radius) {
    constexpr f32 AtRefuge = 1, Onwards = 0.75f, Inwards = 1 - Onwards;
    Vec3f front = Level(FrontOf(threat));
    front.Normalize();
    const Vec3f toRefuge = Level(threat.GetWorldTranslation() + front * radius - position);
    const f32 distance = toRefuge.GetNorm();
    Vec3f direction = distance < AtRefuge ? front : front * Onwards + toRefuge * (Inwards / distance);
    direction.Normalize();
    return direction;
}

/// The horizontal vector to the middle of all creatures that are avoiding something.
Vec3f WayToHerd(const Vec3f& position) {
    Vec3f sum = VEC3F_NULL;
    s32 count = 0;
    for (const Creatures_G* creature : Creatures_G::instances) {
        const CreaturesMove_G* other = creature->GetMover();
        if (!other || other->IsNodeFlag(NodeFlag::Hidden) || other->GetCommandType() != CommandType::AvoidNode)
            continue;
        sum += other->GetPos();
        ++count;
    }
    return count > 0 ? Level(sum / f32(count) - position) : VEC3F_NULL;
}

} // namespace

void ManageJoystick(PCommand_Z& pad, const Vec3f& direction, f32 speed) {
    pad.Stick = pad.WantedMove = speed > 0 ? Level(direction) * speed : VEC3F_NULL;
}

bool SteerToPos(const CreaturesMove_G* c, PCommand_Z& pad, const PCom_Z& order) {
    const Vec3f way = Level(order.pos - c->Node->GetWorldTranslation());
    const f32 distance2 = way.GetNorm2();
    const bool arrived = order.radius >= 0 && distance2 <= order.radius * order.radius;
    ManageJoystick(pad, distance2 > 1e-6f ? way / std::sqrt(distance2) : VEC3F_NULL, arrived ? 0 : PaceOf(order));
    return !arrived;
}

bool GotoAbsPos(CreaturesMove_G* c, f32, PCommand_Z& pad, PCom_Z& order) {
    SteerToPos(c, pad, order);
    return false;
}

bool GotoRelDir(CreaturesMove_G*, f32, PCommand_Z& pad, PCom_Z& order) {
    pad.WantedMove = Level(order.pos) * PaceOf(order);
    return false;
}

bool GotoNode(CreaturesMove_G* c, f32, PCommand_Z& pad, PCom_Z& order) {
    constexpr f32 PoliteDistance = 1.1f;
    if (c->NewCommand) FindCommandNode(c, order);
    const Node_Z* target = c->CommandNode.Get();
    if (!target) return NextCommand(c);
    order.pos = target->GetWorldTranslation();
    if (!CreatureOn(*target) || (order.pos - c->Position).GetNorm() >= PoliteDistance) SteerToPos(c, pad, order);
    return false;
}

bool AvoidNode(CreaturesMove_G* c, f32, PCommand_Z& pad, PCom_Z& order) {
    constexpr f32 OnTop = 0.05f, HighJump = 0.5f;
    const f32 fleeRadius = order.radius, herdRadius = order.param;
    if (c->NewCommand) FindCommandNode(c, order);
    const Node_Z* threat = c->CommandNode.Get();
    if (!threat) return NextCommand(c);
    order.pos = threat->GetWorldTranslation();
    const f32 distance = (order.pos - c->Position).HGetNorm();
    if (distance < OnTop) return false;

    if (const CreaturesMove_G* chaser = CreatureOn(*threat); chaser && chaser->GroundDist > HighJump)
        pad.Buttons[Button::Jump].Pressed = true;

    Vec3f move = distance < fleeRadius ? FleeDirection(c->Position, *threat, fleeRadius) : VEC3F_NULL;
    if (herdRadius > 0) {
        const Vec3f toHerd = WayToHerd(c->Position);
        if (const f32 apart = toHerd.GetNorm(); apart > herdRadius / 2) {
            move += toHerd / Max(apart, 1.0f);
            move.Normalize();
        }
    }
    pad.WantedMove = move * PaceOf(order);
    return false;
}
