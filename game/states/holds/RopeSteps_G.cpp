#include "RopeSteps_G.h"
#include "LinkMoves_G.h"
#include "StateTools_G.h"
#include <algorithm>

// How far the stick must be pushed, from 0 to 1:
// - `Pushed`: in any direction, to count as pushed.
// - `SetsOut` and `KeepsGoing`: in the direction that the hero faces, so that he starts to walk and keeps walking.
constexpr f32 Pushed = 0.5f, SetsOut = 0.707f, KeepsGoing = 0.1f;

bool CheckRopeGone(PlayerMove_G* c) {
    return (!c->CurrentRope || !c->CurrentRope->node.IsValid()) && LeaveRope(c, State::FALL);
}

ColRopeInfo_G PlaceOnRope(const PlayerMove_G* c) {
    ColRopeInfo_G place;
    c->CurrentRope->GetRopePos(c->RopePos, place, c->RopeHeight);
    return place;
}

Vec3f StandingPoint(const PlayerMove_G* c) { return PlaceOnRope(c).position + VEC3F_UP * c->CurrentRope->radius; }

void PutPersoOnRope(PlayerMove_G* c) { c->SetMyPos(StandingPoint(c)); }

/// The direction along the rope that the hero faces.
static Vec3f Ahead(const PlayerMove_G* c) {
    const Vec3f along = PlaceOnRope(c).direction;
    return along * Facing(c) > 0 ? along : -along;
}

void OrientMoveOnRope(PlayerMove_G* c, bool invert) {
    const Vec3f ahead = invert ? -Ahead(c) : Ahead(c);
    if (invert) c->LeanAngle = -c->LeanAngle; // he still leans to the same side in the world
    c->SetWatchTotalSpeed(VEC3F_NULL);
    c->SetMyPositionToFaceNow(c->GetPos() + ahead);
}

void TiltOnRope(PlayerMove_G* c, f32 lean) {
    const Vec3f ahead = Ahead(c);
    Vec3f upright = (ahead ^ VEC3F_UP) ^ ahead;
    upright.CNormalize();
    c->AlignNormal = c->GroundNormal = Quat(-lean, ahead) * upright;
    c->SetMoverGroundNormal(c->AlignNormal);
}

static void DropOffEnd(PlayerMove_G* c) {
    constexpr f32 NotCaughtFor = 0.3f, DropSpeed = 0.8f; // he can't catch a rope for `NotCaughtFor` seconds
    c->RopeCatchTimer = NotCaughtFor;
    c->SetTotalSpeed(VEC3F_DOWN * DropSpeed);
    LeaveRope(c, State::FALL);
}

/// Whether one of the contacts stops him on his `way`.
static bool IsBlocked(const ColSphereResults& contacts, const Vec3f& way) {
    constexpr f32 Grazing = 0.01f; // the cosine up to which a wall counts as beside him, not in his way
    constexpr f32 Tolerance = 0.001f;
    const auto isAhead = [&](const ColSphereResult_Z& contact) {
        return way * contact.Normal < -Grazing * way.GetNorm();
    };
    // A wall beside him may consist of several boxes. The sides between them, behind its surface, don't stop him.
    const auto isBehindWall = [&](const ColSphereResult_Z& contact) {
        return std::ranges::any_of(contacts, [&](const ColSphereResult_Z& wall) {
            return wall.Dist > 0 && !isAhead(wall) && (contact.Point - wall.Point) * wall.Normal < Tolerance;
        });
    };
    return std::ranges::any_of(contacts, [&](const auto& each) { return isAhead(each) && !isBehindWall(each); });
}

bool MovePlayerOnRope(PlayerMove_G* c, f32 dt, f32 speed, State turnState) {
    constexpr f32 Clearance = 0.01f; // his body is tested this much higher, so that a low edge doesn't stop him
    if (!IsStickPushed(c)) return false;
    if (c->RunForce * Facing(c) <= KeepsGoing) return turnState == State::INVALIDSTATE || c->Request(turnState);

    const ObjRopes_G& rope = *c->CurrentRope;
    const f32 before = c->RopePos, step = speed * dt / (rope.length * rope.node.Get()->GetWorldScale());
    f32 ratio = before + (PlaceOnRope(c).direction * Facing(c) > 0 ? step : -step);
    if (rope.closed) ratio -= std::floor(ratio);
    if (rope.blockAtStart) ratio = Max(ratio, 0.0f);
    if (rope.blockAtEnd) ratio = Min(ratio, 1.0f);
    if (ratio < 0 || ratio > 1) {
        DropOffEnd(c);
        return true;
    }

    c->RopePos = ratio;
    const Vec3f target = StandingPoint(c), way = target - c->GetPos();
    ColSphereResults contacts;
    if (!rope.noCollide && c->DoesPositionCollide(target + VEC3F_UP * Clearance, contacts) && IsBlocked(contacts, way))
        c->RopePos = before;
    else
        c->SetMyPos(target);
    return true;
}

// ---- Parts of states

void BeginLeap(PlayerMove_G* c, s32 anim) {
    c->LeanAngle = 0;
    BeginLeapTo(c, StandingPoint(c), anim);
}

void BeginOnRope(PlayerMove_G* c, s32 anim) {
    PST_TOOLS_InitNormalState(c);
    PST_TOOLS_SetAnim(c, anim);
    c->SetTotalSpeed(VEC3F_NULL);
}

bool StayOffGround(PlayerMove_G* c) {
    c->DisableFlag(MoverFlag::HitsWorld);
    return false;
}

bool LeaveRope(PlayerMove_G* c, State next) {
    c->SetCurrentRope(nullptr);
    return c->Request(next);
}

bool CheckHitOnRope(PlayerMove_G* c) { return PST_DoesImpactPlayer(c) && LeaveRope(c, State::IMPACT); }

bool IsStickPushed(const PlayerMove_G* c) { return c->RunForce.GetNorm() > Pushed; }

bool CheckStickOnRope(PlayerMove_G* c, State walk, State turn, f32 backwards) {
    if (!IsStickPushed(c)) return false;
    const f32 ahead = c->RunForce * Facing(c);
    return (ahead > SetsOut && c->Request(walk)) || (ahead < -backwards && c->Request(turn));
}

bool WalkOnRope(PlayerMove_G* c, f32 dt, f32 speed, State wait) {
    if (!MovePlayerOnRope(c, dt, speed, wait)) return c->Request(wait);
    return !c->CurrentRope || StayOffGround(c);
}

bool TurnOnRope(PlayerMove_G* c, f32 dt, f32 speed, State wait) {
    MovePlayerOnRope(c, dt, speed);
    if (!c->CurrentRope) return true;
    return HasAnimEnded(c, c->CurrentAnim) ? c->Request(wait) : StayOffGround(c);
}
