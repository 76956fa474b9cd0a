#include "CameraContext.h"
#include "CameraProbes.h"
#include "CameraView.h"
#include "ObjectMove_Z.h"
#include "Queries_G.h"
#include "Trigo_Z.h"

namespace {
constexpr f32 RunnerHeight = 0.2f, HumanHeight = 1.8f;
/// From these slopes on, a beam counts as steep (30 degrees) or as plunging down (60 degrees). The values are sines.
constexpr f32 Steep = 0.5f, Plunging = 0.87f;

ChaseDoings DoingsOf(const FollowedPlayer& player) {
    using enum MOVE_STATES;
    const State state = player.state;
    const auto between = [&](State first, State last) { return state >= first && state <= last; };
    const auto has = [&](u32 properties) { return (player.properties & properties) != 0; };
    return {.IsFennimar = player.isFennimar,
            .InPlatformZone = player.inPlatformZone,
            .InBehindZone = player.inBehindZone,
            .IsWallClimbing = between(WALLCLIMBWAIT, WALLCLIMBLAND),
            .IsGrabbing = state == GRAB || state == CLIMB || state == WALLCLIMBGETUP,
            .IsOnPole = has(SP_POLE),
            .IsOnRope = has(SP_ROPE | SP_UTURN) && !has(SP_BEAM),
            .IsOnBeam = has(SP_BEAM),
            .IsRopeUTurn = has(SP_UTURN),
            .IsPointJump = has(SP_ONPOINTJUMP),
            .IsLanding = has(SP_LANDING),
            .IsOnBall = between(LANDBALL, BALLWALKING),
            .IsRafting = has(SP_RAFT),
            .IsOnBumper = between(BUMPERSLINK, BUMPERSCANCEL),
            .IsSliding = has(SP_SLIDE),
            .IsDashing = state == DASH || state == DASHUTURNSTART || state == DASHUTURNEND};
}

void FitHuman(CameraContext& ctx) {
    ctx.PersoHeight = HumanHeight;
    ctx.Pitch = -0.25f;
    ctx.DistFactor = 0.75f;
    ctx.SphereFactor = 0.2f;
    ctx.PivotUp = 0;
    ctx.TargetUp = ctx.ProbeFactor = 0.8f;
    ctx.TargetFront = 0.2f;
    ctx.StickSpeed /= 2.5f;
    ctx.CloseHeight = 1;
}

/// The strength of the blur: 0 at the speed `slow`, 1 at `fast`, and less when the character doesn't run away from the
/// camera.
f32 CAM_Chase_GetBlurFactor(const CameraContext& ctx, const CameraView& view, f32 slow, f32 fast) {
    if (ctx.first) return 0;
    const f32 haste = Clamp((ctx.PersoSpeed.GetNorm() - slow) / (fast - slow), 0.0f, 1.0f);
    return haste * Max(Unit(view.CurTarget - view.CurPos) * Unit(ctx.PersoSpeed), 0.0f);
}

/// Shows speed: the camera comes closer, with a wider view and blur.
void ShowSpeed(CameraContext& ctx, f32 part) {
    constexpr f32 CloseDistance = 2, WideFov = 110;
    ctx.DistFactor += (CloseDistance - ctx.DistFactor) * part;
    ctx.FovDeg += (WideFov - ctx.FovDeg) * part;
    ctx.Blur += (1 - ctx.Blur) * part;
}

/// Fits the settings to what the character is doing. Later lines override earlier ones.
void FitDoings(CameraContext& ctx, const CameraView& view) {
    if (ctx.IsRafting) ctx.DistFactor = 3, ctx.Pitch = -0.2f;
    if (ctx.IsWallClimbing) ctx.DistFactor = 2, ctx.FovDeg = 110;
    if (ctx.IsDashing) {
        ctx.Pitch = 0.4f;
        ShowSpeed(ctx, CAM_Chase_GetBlurFactor(ctx, view, 0.5f, 1));
    }
    if (ctx.IsSliding) {
        ctx.SphereFactor = 0.5f, ctx.Pitch = -0.1f, ctx.DistFactor = 2;
        ShowSpeed(ctx, CAM_Chase_GetBlurFactor(ctx, view, 2, 4));
    }
    if (ctx.InPlatformZone) ctx.Pitch = -0.35f;
    if (ctx.subject.inDream) ctx.Pitch = -0.2f;
    if (ctx.IsOnRope || ctx.IsOnBeam || ctx.IsPointJump) ctx.Pitch = -0.4f;
    if (ctx.IsOnPole) ctx.DistFactor = 3.5f;
    if (ctx.IsGrabbing || ctx.IsWallClimbing) ctx.FinalRate = 1.2f;
    if (ctx.IsOnRope || ctx.IsOnBeam || ctx.IsOnBumper) ctx.TargetYSpeed = 20;
}

/// The preferred direction on a beam: behind the character, and on a steep beam higher or lower, so that the player
/// sees along it. Where the beam plunges down, the camera looks back at him from above.
Vec3f DirectionOnBeam(const Vec3f& front) {
    if (front.y < -Plunging) return Unit({front.x, -front.y, front.z}) + Unit(Level(front));
    if (front.y < -Steep) return -Vec3f(front.x, 2 * front.y, front.z);
    if (front.y > Steep) return -Unit(front) - Unit(Level(front));
    return -Level(front);
}

void PreferDirection(CameraContext& ctx, const FollowedPlayer& player) {
    constexpr f32 Briskly = 20, Steadily = 10; // values for PreferredSpeed
    const auto holdTo = [&](const Vec3f& direction, f32 speed) {
        ctx.PreferredDir = Unit(direction);
        ctx.PreferredSpeed = speed;
        ctx.BehindFactor = ctx.SlideFactor = 0;
    };
    if (ctx.IsOnPole || ctx.IsWallClimbing) {
        constexpr f32 NoNormal = 100000;
        const Vec3f& normal = player.contactNormal;
        holdTo((normal.GetNorm() >= NoNormal ? VEC3F_FRONT : Unit(Level(normal))) - ctx.PersoFront * 0.5f, Steadily);
        ctx.TargetFront = 1;
    }
    if (player.cameraDirection) ctx.PreferredDir = Unit(Level(-*player.cameraDirection)), ctx.PreferredSpeed = Briskly;
    if (ctx.IsOnBeam) {
        holdTo(DirectionOnBeam(ctx.PersoFront), Briskly);
        if (ctx.PersoFront.y < -Plunging) ctx.TargetFront = 2;
    }
    if (ctx.IsOnRope) holdTo(-ctx.PersoFront, Briskly);
}

/// The distance from the character's feet to the ground. Also 0 when there is no ground.
f32 GetGroundDist(const CameraContext& ctx) {
    constexpr f32 Depth = 50;
    const PassThroughSubject passing(ctx);
    const Segment_Z down = Segment_Z::Along(ctx.PersoMiddle(), VEC3F_DOWN, Depth);
    ColLineResult_Z hit;
    return ctx.probes.world.GetCollisionLines(ctx.probes.zone, down, hit, AnySolidQuery) ? hit.Dist - ctx.Heights(0.5f)
                                                                                         : 0.0f;
}
} // namespace

Vec3f CameraContext::CAM_Chase_ComputeInitialPosition(const Vec3f& direction) const {
    return Quat(Pitch, SideOf(PersoFront)) * (Unit(direction) * Distance());
}

void ChaseObserver::CAM_Chase_InitCameraContext(CameraContext& ctx, const CameraView& view) {
    ctx.PersoPos = ctx.subject.mover.GetPos();
    ctx.PersoFront = ctx.subject.mover.GetRot() * VEC3F_FRONT;
    if (const auto& player = ctx.subject.player) {
        static_cast<ChaseDoings&>(ctx) = DoingsOf(*player);
        ctx.PersoHeight = RunnerHeight;
        if (ctx.IsFennimar) FitHuman(ctx);
        if (ctx.first) PrevPersoPos = ctx.PersoPos, RefGroundY = ctx.PersoPos.y;
        MeasureSpeed(ctx);
        MeasureJump(ctx);
        FitDoings(ctx, view);
        PreferDirection(ctx, *player);
    }

    // The lowest angle of the camera, in radians above the horizontal. On a rope it is the slope of the rope, otherwise
    // `Lowest`. It changes gradually, at `Rate`.
    constexpr f32 Lowest = -0.75f, Rate = 1.1f;
    const bool onRope = ctx.IsOnRope || ctx.IsRopeUTurn;
    const f32 lowest = onRope ? Abs(O_Atan2(ctx.PreferredDir.y, ctx.PreferredDir.HGetNorm())) : Lowest;
    ctx.MinElevation = MinElevation = ctx.first ? lowest : Smooth(MinElevation, lowest, Rate, ctx.dt);
}

void ChaseObserver::MeasureSpeed(CameraContext& ctx) {
    constexpr f32 Teleported = 30; // a character who is faster has been teleported; units a second
    if (ctx.dt > 0) ctx.PersoSpeed = (ctx.PersoPos - PrevPersoPos) / ctx.dt;
    if (ctx.PersoSpeed.GetNorm() > Teleported) {
        ctx.signals.CutRequest = true;
        ctx.PersoSpeed = VEC3F_NULL;
    }
    PrevPersoPos = ctx.PersoPos;
}

void ChaseObserver::MeasureJump(CameraContext& ctx) {
    constexpr f32 Standing = 0.001f, MostIgnored = 2.3f, MostIgnoredLanding = 1.5f;
    const bool isHeld = ctx.IsPointJump || ctx.IsOnBumper || ctx.IsWallClimbing || ctx.IsOnPole || ctx.IsOnBeam ||
                        ctx.IsOnRope || ctx.IsRafting || ctx.IsOnBall;
    const f32 aboveGround = isHeld ? 0.0f : GetGroundDist(ctx), y = ctx.PersoPos.y;
    RefGroundY = aboveGround < Standing ? y : Max(RefGroundY, y - aboveGround);
    ctx.RefHeight = Clamp(y - RefGroundY, 0.0f, ctx.Heights(ctx.IsLanding ? MostIgnoredLanding : MostIgnored));
}

PassThroughSubject::PassThroughSubject(const CameraContext& context) : ctx(context) {
    ctx.subject.mover.DisableCollision(0);
}

PassThroughSubject::~PassThroughSubject() { ctx.subject.mover.RestoreCollision(ctx.probes.zone); }
