#include "ChaseCollision.h"
#include "CameraProbes.h"
#include "Trigo_Z.h"

namespace {
constexpr f32 ProbePeriod = 0.05f;
constexpr f32 StickBlockTime = 0.5f;
constexpr f32 ClearRate = 2;

Vec3f Lifted(const Vec3f& offset, f32 angle) { return Quat(angle, SideOf(offset)) * offset; }

/// Whether the camera would see the character's middle from the highest place that it may climb to. It wouldn't, for
/// example, when he stands close behind a high wall.
bool IsSeenFromAbove(const CameraContext& ctx, const Vec3f& pivot, const Vec3f& offset) {
    const Vec3f raised = Unit(Level(offset)) * O_Cos(ctx.MaxElevation) + VEC3F_UP * O_Sin(ctx.MaxElevation);
    return !ctx.probes.IsBlocked(ctx.PersoMiddle(), pivot + raised * offset.GetNorm());
}

/// Whether there is free space above the character, and from there a free line to a point above the eye.
bool CanSeeOver(const CameraContext& ctx, const Vec3f& eye) {
    constexpr f32 Rise = 2, BelowCeiling = 0.01f;
    const Vec3f middle = ctx.PersoMiddle();
    f32 y = Max(middle.y + ctx.Heights(Rise), eye.y);
    if (ColLineResult_Z ceiling; ctx.probes.CAM_Collision({middle, {middle.x, y, middle.z}}, ceiling)) {
        y = ceiling.Point.y - BelowCeiling;
        if (y < eye.y) return false;
    }
    return !ctx.probes.IsBlocked({middle.x, y, middle.z}, {eye.x, y, eye.z});
}

bool CAM_Chase_Test_SphereCol(const CameraContext& ctx, const Vec3f& centre) {
    ColSphereResults contacts;
    return ctx.probes.GetContacts({centre, ctx.Radius()}, contacts);
}

/// The push that frees a sphere from a contact. Null when the surface faces away from the sphere, or the sphere only
/// touches it.
Vec3f PushOf(const ColSphereResult_Z& contact, const Sphere_Z& sphere) {
    Vec3f toContact = contact.Point - sphere.Centre;
    toContact.Normalize();
    const f32 facing = toContact * contact.Normal, depth = sphere.Radius - contact.Dist;
    return facing < 0 && depth > 0 ? toContact * (depth * facing) : VEC3F_NULL;
}

/// The direction of a push, even of a tiny one.
Vec3f DirectionOf(const Vec3f& push) { return Unit(push * 10000); }
} // namespace

// ---- Looking ahead

void ChaseCollision::CAM_Chase_PushCamForCollision(const CameraContext& ctx, const Vec3f& pivot, Vec3f& offset) {
    Placing placing = {ctx, pivot, offset, VEC3F_NULL, VEC3F_NULL};
    if (ctx.first) Restart(placing);
    placing.side = SideOf(offset);
    placing.up = Unit(placing.side ^ offset);

    plus.hitNow = minus.hitNow = false;
    SideProbeTime += ctx.dt;
    if (SideProbeTime > ProbePeriod) Probe(placing);
    Slide(placing);
    DuckUnderCeiling(placing);
    if (ctx.signals.CutRequest || HiddenTime >= placing.patience) JumpToFreePlace(placing);
}

/// Starts again, and moves the camera closer to the character if there is an obstacle between them.
void ChaseCollision::Restart(const Placing& placing) {
    const f32 radius = placing.ctx.Radius(), length = placing.offset.GetNorm();
    plus.Clear = minus.Clear = length;
    const Segment_Z back = Segment_Z::Along(placing.pivot, Unit(placing.offset), length + radius);
    if (ColLineResult_Z hit; placing.ctx.probes.CAM_Collision(back, hit))
        placing.offset = back.Direction * (hit.Dist - radius);
}

void ChaseCollision::Probe(Placing& placing) {
    const CameraContext& ctx = placing.ctx;
    ChaseSignals& signals = ctx.signals;
    placing.elapsed = SideProbeTime > Due / 2 ? ctx.dt : SideProbeTime;
    SideProbeTime = 0;
    plus.Blocked = minus.Blocked = false;
    WatchHidden(placing);
    if (ctx.IsOnRope || ctx.IsOnBeam || ctx.IsOnPole || ctx.IsSliding) return;

    ProbeSide(placing, placing.side * ctx.Radius(), plus, signals.Block.PosX);
    ProbeSide(placing, placing.side * -ctx.Radius(), minus, signals.Block.NegX);

    const Vec3f above = placing.up * (0.5f * ctx.Radius());
    if (ctx.probes.IsBlocked(ctx.PersoPos + VEC3F_UP * ctx.Heights(ctx.ProbeFactor) + above, placing.Eye() + above)) {
        SideProbeTime = Due;
        signals.KeepDistance = false;
        signals.Block.NegY = StickBlockTime;
    }
}

void ChaseCollision::WatchHidden(Placing& placing) {
    const CameraContext& ctx = placing.ctx;
    if (!ctx.probes.IsBlocked(ctx.PersoMiddle(), placing.Eye())) {
        HiddenTime = 0;
        return;
    }
    constexpr f32 WhileLifted = 4, Standing = 0.5f;
    HiddenTime += placing.elapsed;
    ChaseSignals::StickBlocks& block = ctx.signals.Block;
    if (CanSeeOver(ctx, placing.Eye() + VEC3F_UP * (placing.offset.y > 0 ? ctx.PersoHeight : 0.0f))) {
        if (IsSeenFromAbove(ctx, placing.pivot, placing.offset)) {
            placing.offset = Lifted(placing.offset, ctx.dt);
            placing.lifted = true;
            placing.patience = WhileLifted;
            block.PosY = StickBlockTime;
        } else if (ctx.IsStanding()) {
            placing.patience = Standing;
        }
    }
    if ((ctx.IsOnRope || ctx.IsOnBeam) && SpherePushed) block.PosX = block.NegX = StickBlockTime;
}

/// Looks for an obstacle on one side of the camera: on a line from beside the character to a little beyond the eye.
void ChaseCollision::ProbeSide(const Placing& placing, const Vec3f& aside, Side& side, f32& stickBlock) {
    // In fractions of the full distance. LeastPullIn: the least distance to which an obstacle can bring the camera.
    // BesideWall: the same for a camera that can only move along the wall.
    constexpr f32 LeastPullIn = 0.2f, BesideWall = 0.5f;
    // In radii of the camera's sphere. Beyond: how far the line goes on behind the eye. Clearance: how far the camera
    // stays away from the obstacle.
    constexpr f32 Beyond = 2, Clearance = 1.5f;
    const CameraContext& ctx = placing.ctx;
    Segment_Z line(ctx.PersoPos + VEC3F_UP * ctx.Heights(ctx.ProbeFactor) + aside * 0.5f, placing.Eye() + aside);
    line.Length += Beyond * ctx.Radius();
    ColLineResult_Z hit;
    if (!ctx.probes.CAM_Collision(line, hit)) return;

    side.hitNow = true;
    SideProbeTime = Due;
    ctx.signals.KeepDistance = false;
    const Vec3f direction = Unit(placing.offset);
    const f32 room = direction * (Vec3f(hit.Point) - placing.pivot) - Clearance * ctx.Radius();
    side.Clear = Smooth(side.Clear, Max(room, ctx.MinDistance()), ClearRate, placing.elapsed);

    // If nothing steers the camera, it slides away from the wall. If it is steered into the wall, it comes closer to
    // the character instead.
    if (ctx.signals.FreeGate) {
        side.Blocked = true;
        if (SpherePushed) stickBlock = StickBlockTime;
        return;
    }
    if (!SpherePushed || ctx.IsFennimar || placing.lifted) return;
    const f32 length = placing.offset * direction;
    if (side.Clear < length && side.Clear > LeastPullIn * ctx.Distance() &&
        !CAM_Chase_Test_SphereCol(ctx, placing.pivot + direction * side.Clear)) {
        placing.offset = direction * side.Clear;
    } else if (const f32 closer = BesideWall * ctx.Distance(); room < length && length > closer) {
        // The character may be nearer to the wall than the camera can get. Then the camera approaches him along the
        // wall.
        const Vec3f pull = direction * (Smooth(length, closer, ClearRate, placing.elapsed) - length);
        placing.offset += ConstrainInsideTangentSpace(pull, ctx.signals.BlockNormal);
    }
}

void ChaseCollision::Slide(const Placing& placing) {
    constexpr f32 Speed = 3, SpeedUp = 1.1f, SlowDown = 2, FadeIn = 1.05f, FadeOut = 1.5f;
    const CameraContext& ctx = placing.ctx;
    for (Side* side : {&plus, &minus})
        if (!side->hitNow) side->Clear = Smooth(side->Clear, placing.offset.GetNorm(), ClearRate, ctx.dt);

    const f32 weight = ctx.signals.SlideGate ? ctx.SlideFactor : 0.0f;
    SlideWeight = Smooth(SlideWeight, weight, weight > SlideWeight ? FadeIn : FadeOut, ctx.dt);
    if (plus.Blocked == minus.Blocked)
        SideSpeed = Smooth(SideSpeed, 0.0f, SlowDown, ctx.dt);
    else
        SideSpeed = Smooth(SideSpeed, plus.Blocked ? -Speed : Speed, SpeedUp, ctx.dt);
    placing.offset += placing.side * (SideSpeed * ctx.dt * SlideWeight);
}

void ChaseCollision::DuckUnderCeiling(const Placing& placing) {
    // - ProbeBelowPivot: how far below the pivot the search for a ceiling starts, in heights of the character
    // - Lowest: how far below the pivot a ceiling can push the camera, in heights of the character
    // - Speed: how fast the camera moves down, in radians a second
    constexpr f32 ProbeBelowPivot = 0.33f, Lowest = 0.75f, Speed = 3;
    const CameraContext& ctx = placing.ctx;
    LowProbeTime += ctx.dt;
    if (LowProbeTime <= ProbePeriod) return;
    LowProbeTime = 0;
    if (!ctx.IsOnGround() || ctx.IsOnBumper || ctx.IsOnPole || ctx.IsWallClimbing || ctx.IsFennimar) return;

    const Vec3f head = {ctx.PersoPos.x, placing.pivot.y - ctx.Heights(ProbeBelowPivot), ctx.PersoPos.z};
    const f32 lowest = -ctx.Heights(Lowest);
    if (placing.offset.y <= lowest || !ctx.probes.IsBlocked(head, head + VEC3F_UP * ctx.PersoHeight)) return;
    placing.offset = Lifted(placing.offset, -Speed * ctx.dt);
    placing.offset.y = Max(placing.offset.y, lowest);
    LowProbeTime = Due;
}

/// Jumps to the nearest direction, on either side, with enough room. If there is none, takes the one with the most
/// room.
void ChaseCollision::JumpToFreePlace(const Placing& placing) {
    constexpr s32 NbRounds = 8;
    constexpr f32 Turn = 0.39f;
    const CameraContext& ctx = placing.ctx;
    ctx.signals.CutRequest = false;
    ctx.signals.SnapOffset = OneStep = true;
    HiddenTime = 0;

    const Vec3f middle = ctx.PersoMiddle(), start = ctx.CAM_Chase_ComputeInitialPosition(Level(placing.offset));
    Vec3f best = start;
    f32 mostRoom = 0;
    for (s32 round = 1; round <= NbRounds; ++round)
        for (const f32 turn : {Turn, -Turn}) {
            const Vec3f way = Quat(turn * f32(round), VEC3F_UP) * start;
            ColLineResult_Z hit;
            if (!ctx.probes.CAM_Collision(Segment_Z::Along(middle, Unit(way), way.GetNorm() + ctx.Radius()), hit)) {
                placing.offset = middle + way - placing.pivot;
                return;
            }
            if (hit.Dist > mostRoom) mostRoom = hit.Dist, best = way;
        }
    placing.offset = middle + Unit(best) * (mostRoom - ctx.Radius()) - placing.pivot;
}

// ---- The sphere

void ChaseCollision::CAM_Chase_ConstrainToCollision(const CameraContext& ctx, const Vec3f& pivot, Vec3f& offset) {
    constexpr s32 MaxSteps = 5;
    constexpr f32 Leap = 10; // the sphere jumps this far or farther in a single step; in radii of the sphere
    if (ctx.first) SpherePos = pivot + offset;

    // Move in several steps, so that the sphere doesn't pass through thin walls.
    const Vec3f way = pivot + offset - SpherePos;
    const f32 radii = way.GetNorm() / ctx.Radius();
    const s32 nbSteps = OneStep || radii >= Leap ? 1 : Min(TruncToS32(2 * radii) + 1, MaxSteps);
    OneStep = SpherePushed = false;
    for (s32 i = 0; i < nbSteps; ++i) {
        SpherePos += way / f32(nbSteps);
        PushOut(ctx);
    }
    FeelAround(ctx);

    // Keep the stick and the smoothing from moving the camera back into the surface that it touches. PushDir points
    // away from this surface, and is null when the camera touches nothing.
    // - Touches: the camera touches something if PushDir is longer than this
    // - NormalRate: how fast BlockNormal follows PushDir; a greater value is faster
    // - Upright: the surface is a floor or a ceiling if PushDir is steeper than 45 degrees (this is the sine)
    // - BlockTime: for this many seconds, the stick can't move the camera towards a floor or a ceiling
    // - FromTheFront: the surface is between the camera and the character if the cosine of the angle between PushDir
    //   and `offset` is greater than this
    constexpr f32 Touches = 0.1f, NormalRate = 1.5f, Upright = 0.707f, BlockTime = 0.33f, FromTheFront = 0.33f;
    ChaseSignals& signals = ctx.signals;
    const bool touches = PushDir.GetNorm() > Touches;
    signals.BlockNormal = touches ? Smooth(signals.BlockNormal, PushDir, NormalRate, ctx.dt) : PushDir;
    if (PushDir.y < -Upright) signals.Block.NegY = BlockTime;
    if (PushDir.y > Upright) signals.Block.PosY = BlockTime;
    if (PushDir * Unit(offset) > FromTheFront || PushDir.y > Upright) signals.SnapOffset = true;
    offset = SpherePos - pivot;
}

void ChaseCollision::PushOut(const CameraContext& ctx) {
    constexpr s32 MaxRounds = 10;
    constexpr f32 Settled = 0.02f;
    for (s32 round = 0; round < MaxRounds; ++round) {
        ColSphereResults contacts;
        if (!ctx.probes.GetContacts({SpherePos, ctx.Radius()}, contacts)) return;
        Vec3f total = VEC3F_NULL;
        for (const ColSphereResult_Z& contact : contacts) {
            const Vec3f push = PushOf(contact, {SpherePos, ctx.Radius()});
            SpherePos += push, total += push;
            if (push.GetNorm2() > 0) SpherePushed = true;
        }
        PushDir = DirectionOf(total);
        if (total.GetNorm() <= Settled) return;
    }
    ctx.signals.CutRequest = true; // the sphere is stuck
}

/// Finds PushDir with a slightly larger sphere, because the camera's own no longer touches the wall after it has been
/// pushed out.
void ChaseCollision::FeelAround(const CameraContext& ctx) {
    constexpr f32 Wider = 1.1f;
    SphereProbeTime += ctx.dt;
    if (SphereProbeTime <= ProbePeriod) return;
    SphereProbeTime = 0;

    const Sphere_Z sphere(SpherePos, Wider * ctx.Radius());
    ColSphereResults contacts;
    if (ctx.probes.GetContacts(sphere, contacts)) ctx.signals.KeepDistance = false;
    Vec3f total = VEC3F_NULL;
    for (const ColSphereResult_Z& contact : contacts) total += PushOf(contact, sphere);
    PushDir = DirectionOf(total);
}
