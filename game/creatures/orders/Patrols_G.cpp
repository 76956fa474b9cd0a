// What an enemy does while it looks out for the hero, and once it has seen him. On a patrol, it follows a point that
// moves along a circle, a line or a square around its home.
#include "CommandFuncs_G.h"
#include "Enemies_G.h"
#include "PlayerMove_G.h"
#include "PlayerQueries_G.h"
#include "Random_Z.h"
#include "States_G.h"
#include "Trigo_Z.h"

namespace {

/// The node around which the enemy patrols. Null when it has none, or decides nothing in this frame. `begin` prepares
/// the patrol. It is called when the order starts, as soon as this node is known.
template <class Begin>
const Node_Z* TakeHome(CreaturesMove_G* c, PCom_Z& order, Begin begin) {
    if (c->NewCommand || !order.node.IsValid()) {
        order.node = AsEnemy(c) ? c->MoveRef : Node_ZHdl();
        if (!order.node.IsValid()) return nullptr;
        if (order.param < 1e-6f) order.param = 1;
        order.pos = order.node.Get()->GetWorldTranslation();
        begin();
    }
    return ComputeEnemy(c) ? order.node.Get() : nullptr;
}

bool Patrol(CreaturesMove_G* c, PCommand_Z& pad, const PCom_Z& order) {
    EnemyPerception(c);
    SteerToPos(c, pad, order);
    return false;
}

bool LookOut(CreaturesMove_G* c) {
    if (ComputeEnemy(c)) EnemyPerception(c);
    return false;
}

} // namespace

bool GoRound(CreaturesMove_G* c, f32 dt, PCommand_Z& pad, PCom_Z& order) {
    f32& angularSpeed = c->CommandProgress;
    Vec3f& centre = c->CommandOffset;
    const auto begin = [&] {
        centre = order.pos;
        c->CommandTimer = 2 * Pi * Random();
        angularSpeed = c->GetRunSpeed() / order.param;
    };
    if (!TakeHome(c, order, begin)) return false;
    c->CommandTimer += dt;
    const f32 angle = c->CommandTimer * angularSpeed * order.speed;
    order.pos = centre + Vec3f(O_Cos(angle), 0, O_Sin(angle)) * order.param;
    return Patrol(c, pad, order);
}

bool GoLine(CreaturesMove_G* c, f32 dt, PCommand_Z& pad, PCom_Z& order) {
    f32& forward = c->CommandProgress;
    const Node_Z* home = TakeHome(c, order, [&] { forward = 1; });
    if (!home) return false;
    const Vec3f next = order.pos + FrontOf(*home) * (dt * forward * c->GetRunSpeed() * order.speed);
    if ((next - home->GetWorldTranslation()).GetNorm2() > order.param * order.param)
        forward = -forward;
    else
        order.pos = next;
    return Patrol(c, pad, order);
}

bool GoSquare(CreaturesMove_G* c, f32 dt, PCommand_Z& pad, PCom_Z& order) {
    f32 &forward = c->CommandProgress, &right = c->CommandSide; // one is 0, the other 1 or -1
    const Node_Z* home = TakeHome(c, order, [&] { forward = 1, right = 0; });
    if (!home) return false;
    const Vec3f direction = home->GetWorldRotation() * (VEC3F_FRONT * forward + VEC3F_RIGHT * right);
    const Vec3f next = order.pos + direction * (dt * c->GetRunSpeed() * order.speed);
    if (std::abs((next - home->GetWorldTranslation()) * direction) > order.param)
        forward = -std::exchange(right, forward);
    else
        order.pos = next;
    return Patrol(c, pad, order);
}

bool DontMove(CreaturesMove_G* c, f32, PCommand_Z&, PCom_Z&) {
    if (Enemies_G* enemy = AsEnemy(c); enemy && c->NewCommand && !c->GetCarried().IsValid())
        enemy->SetRunningGravity(0);
    return LookOut(c);
}

bool StayAttack(CreaturesMove_G* c, f32, PCommand_Z&, PCom_Z&) { return LookOut(c); }

bool Hide(CreaturesMove_G* c, f32, PCommand_Z&, PCom_Z&) {
    if (c->NewCommand) {
        c->ForceCurrentState(State::HIDEWAIT);
        if (Enemies_G* enemy = AsEnemy(c)) enemy->SetRunningGravity(0);
    }
    return LookOut(c);
}

bool Chase(CreaturesMove_G* c, f32, PCommand_Z& pad, PCom_Z& order) {
    constexpr f32 StopsShort = 0.05f;
    Enemies_G* enemy = AsEnemy(c);
    if (!enemy) return false;
    if (c->NewCommand) enemy->RestoreDefaultRunningGravity();
    Vec3f hero;
    if (!ComputeEnemy(c) || !GetPlayerPos(hero)) return false;
    Vec3f direction = hero - c->Position;
    direction.CNormalize();
    order.pos = hero - direction * StopsShort;
    return Patrol(c, pad, order);
}
