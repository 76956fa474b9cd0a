// Orders that take a creature along a spline. It steers to its carrot: a point on the spline, some way ahead of it.
#include "CommandFuncs_G.h"
#include "Enemies_G.h"
#include "PlayerMove_G.h"
#include "PlayerQueries_G.h"
#include "Random_Z.h"
#include "Spline_Z.h"

namespace {

enum class AtEnd { Cut, Loop, Stop }; ///< Cut: it walks straight to the end when that is near

struct Following {
    /// If true, the carrot is near, and moves farther ahead when the creature is faster. If false, it is always at the
    /// same, greater distance.
    bool tight;
    AtEnd atEnd;
    bool strays;
};
constexpr Following Loosely = {false, AtEnd::Cut, true}, InLaps = {true, AtEnd::Loop, true},
                    ToTheEnd = {true, AtEnd::Stop, false};

/// The spline of the order, or null. Also resets the order's variables in its first frame.
const Spline_Z* TakeSpline(CreaturesMove_G* c, PCom_Z& order) {
    if (c->NewCommand) {
        c->CommandJitter = order.radius;
        c->CommandTimer = c->CommandProgress = 0;
        c->CommandOffset = c->CommandPrevOffset = VEC3F_NULL;
        FindCommandNode(c, order);
    }
    const Spline_Z* spline = SplineOf(c->CommandNode.Get());
    if (!spline && c->CommandNode.IsValid()) ReportOrder(c, order, "isn't a spline");
    return spline;
}

/// Moves the progress to the point nearest to the creature, but never backwards, and usually by `reach` at most.
void AdvanceProgress(CreaturesMove_G* c, const Spline_Z& spline, f32 reach) {
    // Steps per segment. A coarse search finds the nearest segment; a fine one then searches that segment and the one
    // after it.
    constexpr u32 Coarse = 5, Fine = 20;
    const Vec3f local = c->CommandNode.Get()->GetInverseWorldMatrix() * c->Position;
    const f32 from = c->CommandProgress, to = from + reach;
    const s32 first = spline.GetTrackRatioFromNearestPoint(local, -1, -1, Coarse, from, to).segment;
    const s32 last = Min(first + 1, spline.GetSegments().GetSize() - 1);
    c->CommandProgress = Max(from, spline.GetTrackRatioFromNearestPoint(local, first, last, Fine, from, to).ratio);
}

f32 CarrotRatio(CreaturesMove_G* c, f32 reach, AtEnd atEnd) {
    f32 ratio = c->CommandProgress + reach;
    if (atEnd == AtEnd::Cut && ratio + reach > 1) return 1;
    if (atEnd == AtEnd::Loop) {
        if (ratio > 1) {
            ratio -= 1;
            c->CommandProgress -= 1;
        }
        if (ratio + reach > 1) return 0;
    }
    return Clamp(ratio, 0.0f, 1.0f);
}

/// How far it strays from the spline now. Glides from one random offset to the next.
Vec3f Stray(CreaturesMove_G* c, f32 dt) {
    constexpr f32 Period = 3;
    c->CommandTimer -= dt;
    if (c->CommandTimer <= 0) {
        const auto any = [&] { return c->CommandJitter * (2 * Random() - 1); };
        c->CommandTimer = Period;
        c->CommandPrevOffset = std::exchange(c->CommandOffset, Vec3f{any(), any(), any()});
    }
    const f32 left = c->CommandTimer / Period;
    return c->CommandOffset * (1 - left) + c->CommandPrevOffset * left;
}

/// The distance from the creature to its carrot.
f32 CarrotLength(const CreaturesMove_G* c, f32 splineLength, const Following& how) {
    constexpr f32 Loose = 5, Shortest = 0.5f, Longest = 3;
    // If `tight` is set, the distance is Shortest plus how far the creature walks in LookAhead seconds. It is limited
    // to Longest, and to MostOfSpline times the spline's length.
    constexpr f32 LookAhead = 0.5f, MostOfSpline = 0.2f;
    if (!how.tight) return Loose;
    return Min(Min(Longest, LookAhead * c->VerySmoothEffectiveSpeed.GetNorm() + Shortest), MostOfSpline * splineLength);
}

/// A temporary order that says where to steer in this frame. Its `param` is the carrot's distance as a fraction of the
/// spline's length. Its `radius` says when the creature has arrived. The current order isn't changed, because its own
/// `radius` says how far the creature may stray.
PCom_Z AimAlong(CreaturesMove_G* c, f32 dt, f32 speed, const Spline_Z& spline, const Following& how) {
    constexpr f32 LooseArrival = 0.2f;
    const f32 length = spline.GetLength();
    const f32 carrot = CarrotLength(c, length, how);
    const f32 reach = carrot / length;
    AdvanceProgress(c, spline, reach);

    const f32 ratio = CarrotRatio(c, reach, how.atEnd);
    Vec3f point = VEC3F_NULL;
    spline.GetValueOnTrack(ratio, point);
    if (how.strays) point += Stray(c, dt);
    const f32 atEnd = how.tight ? ArrivalRadiusFor(carrot) : LooseArrival;
    return {.pos = c->CommandNode.Get()->GetWorldMatrix() * point,
            .speed = speed,
            .radius = ratio < 1 ? NeverArrives : atEnd,
            .param = reach};
}

/// The pace of the chase: the hero's while he is ahead, slower near him, and 0 once he is reached or behind. For 0,
/// SteerToPos uses its slowest pace.
f32 ChaseSpeed(CreaturesMove_G* c, PlayerMove_G& hero) {
    constexpr f32 StopsWithin = 0.1f, SlowsWithin = 1, SlowPace = 0.6f;
    const Vec3f toHero = hero.GetPos() - c->Position;
    const f32 distance = toHero.GetNorm(), own = c->GetRunSpeed();
    if (toHero * FrontOf(*c->Node) < 0 || distance < StopsWithin || own <= 0) return 0;
    return hero.GetRunSpeed() / own * (distance > SlowsWithin ? 1 : SlowPace);
}

} // namespace

const Spline_Z* SplineOf(const Node_Z* node) {
    const Spline_Z* spline = Spline_Z::Of(node);
    return spline && spline->GetLength() > 0 ? spline : nullptr;
}

f32 NearestRatio(const Spline_Z& spline, Node_Z& node, const Vec3f& point) {
    constexpr u32 Steps = 8;
    return spline.GetNearestRatio(node.GetInverseWorldMatrix() * point, Steps);
}

bool FollowSpline(CreaturesMove_G* c, f32 dt, PCommand_Z& pad, PCom_Z& order) {
    const Spline_Z* spline = TakeSpline(c, order);
    if (!spline) return NextCommand(c);
    SteerToPos(c, pad, AimAlong(c, dt, order.speed, *spline, Loosely));
    return false;
}

bool FollowSplineConstraint(CreaturesMove_G* c, f32 dt, PCommand_Z& pad, PCom_Z& order) {
    const Spline_Z* spline = TakeSpline(c, order);
    if (!spline || !ComputeEnemy(c)) return false;
    const PCom_Z aim = AimAlong(c, dt, order.speed, *spline, InLaps);
    SteerToPos(c, pad, aim);
    // From the next frame on, the creature's pace is the carrot's distance as a fraction of the spline's length, but at
    // least 0.1. So the pace that was ordered hardly counts. Leave it so: existing levels may rely on it.
    order.speed = aim.param;
    return false;
}

bool ChaseOnSpline(CreaturesMove_G* c, f32 dt, PCommand_Z& pad, PCom_Z& order) {
    Enemies_G* enemy = AsEnemy(c);
    if (!enemy) return false;
    enemy->SetRunningGravity(0); // with this order, it doesn't collide with the floor, and would fall through
    const Spline_Z* spline = TakeSpline(c, order);
    PlayerMove_G* hero = GetHeroMover();
    if (!spline || !hero || !ComputeEnemy(c)) return false;
    SteerToPos(c, pad, AimAlong(c, dt, ChaseSpeed(c, *hero), *spline, InLaps));
    return false;
}

bool RespawnOnSpline(CreaturesMove_G* c, f32 dt, PCommand_Z& pad, PCom_Z& order) {
    Enemies_G* enemy = AsEnemy(c);
    const Spline_Z* spline = enemy ? TakeSpline(c, order) : nullptr;
    if (!spline || !ComputeEnemy(c)) return false;
    enemy->SetRunningGravity(0);
    if (!SteerToPos(c, pad, AimAlong(c, dt, order.speed, *spline, ToTheEnd))) enemy->BackToPatrol();
    return false;
}
