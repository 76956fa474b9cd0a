// How members get where they want to be.
#include "CreaturesGroupMove_G.h"
#include "Game_Z.h"
#include "Random_Z.h"
#include "SwarmGroupTriggerZone_G.h"
#include "Trigo_Z.h"

static constexpr f32 Tiny = 1e-6f;

static Quat HeadingOf(const Vec3f& direction) { return Quat(O_Atan2(direction.x, direction.z), VEC3F_UP); }

// ---- Speed rules

/// The velocity for moving straight to the destination.
Vec3f CreaturesGroupMove_G::DirSpeedUdate() const {
    const Vec3f way = destination - GetPos();
    return way * (way.GetNorm2() > Tiny ? pace / way.GetNorm() : pace);
}

/// The velocity for moving forwards while climbing or sinking towards the destination.
Vec3f CreaturesGroupMove_G::SpaceSpeedUdate() const {
    const Vec3f way = destination - GetPos();
    const Quat pitch(O_ASin(-way.y * InvSqrt(way.GetNorm2())), VEC3F_RIGHT);
    return HeadingOf(GetRot() * VEC3F_FRONT) * (pitch * (VEC3F_FRONT * pace));
}

/// The velocity for moving towards the destination, but never up or down.
Vec3f CreaturesGroupMove_G::SpaceSpeedUdateSwarm() const {
    return HeadingOf(destination - GetPos()) * (VEC3F_FRONT * pace);
}

/// The same as SpaceSpeedUdateSwarm, but also keeps the member away from its neighbours.
Vec3f CreaturesGroupMove_G::SpaceSpeedUdateSwarmCollision() const {
    constexpr f32 StrongestPush = 1.5f; // away from one neighbour, as a multiple of the member's own speed
    const Vec3f sum =
        SpaceSpeedUdateSwarm() + ZoneAs<SwarmGroupTriggerZone_G>().GetSeparation(memberIndex, StrongestPush * pace);
    return {sum.x, 0, sum.z};
}

// ---- Turning

/// Answers a vector to the side that is as long as `change`. To turn a member around, add it to `front` instead of
/// `change`: if `change` pointed straight backwards, the member would never turn.
static Vec3f ToTheSide(const Vec3f& front, const Vec3f& change) {
    Vec3f side = change - front * (change * front);
    side.y = 0;
    if (side.GetNorm2() <= Tiny || side.GetNorm2() >= change.GetNorm2()) side = front ^ VEC3F_UP;
    side.Normalize();
    return side * change.GetNorm();
}

void CreaturesGroupMove_G::GoAndTurn(const Step& step, Vec3f towards, bool sideways) {
    towards.y = 0;
    if (towards.GetNorm() < Tiny) return Stay(step);
    towards.Normalize();
    const Quat current = GetRot();
    const Vec3f front = current * VEC3F_FRONT;
    Vec3f next = FastSmooth(front, towards, speedFactor, step.dt);
    if (sideways && front * towards < 0) next = front + ToTheSide(front, next - front);

    const Vec3f axis = front ^ next;
    Quat turned = Quat(axis.x, axis.y, axis.z, std::sqrt(Max(1 - axis.GetNorm(), 0.0f))) * current;
    turned.Normalize();
    SetPosRotAndScale(step.to, turned, scale);
}

void CreaturesGroupMove_G::MovingUpdateLookDest(const Step& step) { GoAndTurn(step, destination - step.to, false); }

void CreaturesGroupMove_G::MovingUpdate(const Step& step) {
    const Vec3f travel = step.to - step.from;
    if (animFollowsTravel && pace * step.dt > 0) SetPlaySpeed(travel.HGetNorm() / (pace * step.dt));
    GoAndTurn(step, travel, true);
}

void CreaturesGroupMove_G::SetAnimSpeed() const {
    constexpr f32 InLevelFlight = 0.9f, MostSlower = 0.7f, MostFaster = 0.9f;
    SetPlaySpeed(InLevelFlight + Clamp(speed.y, -MostSlower, MostFaster));
}

// ---- Destinations

Vec3f CreaturesGroupMove_G::PosInVolume() const {
    constexpr f32 Inner = 0.9f;
    const f32 z = Random(), y = Random(), x = Random();
    return GetZone()->GetPointInBox((Vec3f(x, y, z) - VEC3F_HALF) * Inner);
}

Vec3f CreaturesGroupMove_G::PosInVolumeOnGround() const {
    const f32 z = Random(), x = Random();
    return GetZone()->GetPointOnGround(x - 0.5f, z - 0.5f);
}

Vec3f CreaturesGroupMove_G::PosNearPlayer() const {
    constexpr f32 Radius = 0.4f, Lowest = 0.1f, HeightSpread = 0.2f;
    const Game_Z* game = GetZone()->GetGame().Get();
    Vec3f player = VEC3F_NULL;
    if (game) game->GetPlayerPos(player);
    const f32 angle = (2 * Random() - 1) * Pi;
    return player + Vec3f(Radius * O_Cos(angle), Lowest + HeightSpread * Random(), Radius * O_Sin(angle));
}
