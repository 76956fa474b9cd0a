#include "ChaseOrbit.h"
#include "CameraProbes.h"
#include "EditedCamera.h"
#include "Trigo_Z.h"
#include <utility>

constexpr f32 StickAtRest = 0.01f;

/// Lengthens `v` to `length` if it is shorter. A null vector stays null.
static Vec3f AtLeast(const Vec3f& v, f32 length) {
    Vec3f direction = v;
    return direction.CNormalize() && v.GetNorm() < length ? direction * length : v;
}

Vec3f ChaseOrbit::CAM_Chase_ComputePosition(const CameraContext& ctx, const Vec3f& target) {
    const Vec3f pivot = target + VEC3F_UP * ctx.Heights(ctx.PivotUp);
    if (ctx.first) Restart(ctx);

    CAM_Chase_PlayerMove(ctx);
    CAM_Chase_PreferredMove(ctx);
    CAM_Chase_MoveBehind(ctx);
    CAM_Chase_ConstrainToBall(ctx);
    collision.CAM_Chase_PushCamForCollision(ctx, pivot, RelPos);
    CAM_Chase_HardConstrainToBallClose(ctx);
    if (NeedsCut(ctx)) ctx.signals.CutRequest = true;
    CAM_Chase_HardConstrainToBallUpDown(ctx);
    collision.CAM_Chase_ConstrainToCollision(ctx, pivot, RelPos);
    CAM_Chase_HardConstrainToBallFar(ctx);

    // A camera zone may fix the eye elsewhere. The orbit continues all the same.
    return CAM_EditedCameraPos(ctx.probes.world, pivot + RelPos);
}

void ChaseOrbit::Restart(const CameraContext& ctx) {
    *this = {};
    ctx.signals = {};
    RelPos = ctx.CAM_Chase_ComputeInitialPosition(-ctx.PersoFront);
}

// ---- The stick

void ChaseOrbit::ReadStick(const CameraContext& ctx) {
    // A move of the mouse counts as a push of the stick that turns the camera equally far within this frame. At the
    // usual speed, 4000 steps of the mouse turn it once around.
    constexpr f32 PointerGain = 0.00026f;
    const Vec2f mouse = ctx.dt > 0 ? ctx.subject.pointer * (PointerGain / ctx.dt) : VEC2F_NULL;

    constexpr f32 EndsRecentring = 0.05f; // the deflection of the stick, squared
    f32 x = ctx.subject.stick.X - mouse.x, y = ctx.subject.stick.Y - mouse.y;
    if (x * x + y * y > EndsRecentring) RecentreTime = 0;

    const auto isBlocked = [&](f32& time) { return std::exchange(time, time - ctx.dt) > 0; };
    ChaseSignals::StickBlocks& block = ctx.signals.Block;
    if (isBlocked(block.NegY)) y = Max(y, 0.0f);
    if (isBlocked(block.PosY)) y = Min(y, 0.0f);
    if (isBlocked(block.NegX)) x = Max(x, 0.0f);
    if (isBlocked(block.PosX)) x = Min(x, 0.0f);
    SmoothStickX = TooFar ? 0.0f : Smooth(SmoothStickX, x, ctx.StickRate, ctx.dt);
    SmoothStickY = TooFar ? 0.0f : Smooth(SmoothStickY, y, ctx.StickRate, ctx.dt);
}

void ChaseOrbit::CAM_Chase_PlayerMove(const CameraContext& ctx) {
    constexpr f32 LongestStep = 0.2f; // radians; more than the stick turns the camera in a frame
    if (!ctx.first) ReadStick(ctx);

    // A step is straight. After a long one, the camera would be too far away.
    const f32 length = RelPos.GetNorm();
    const f32 angle = Length({SmoothStickX, SmoothStickY}) * ctx.StickSpeed / ctx.DistFactor * ctx.dt;
    const s32 steps = 1 + TruncToS32(angle / LongestStep);
    for (s32 i = 0; i < steps; ++i) Turn(ctx, ctx.dt / f32(steps));
    if (steps > 1) RelPos = Unit(RelPos) * length;

    PauseAfterStick(ctx);
    CAM_Chase_HardConstrainToBallCloseDiag(ctx);
}

/// Moves the camera as the stick wants: by the same angle per second at any distance, and by less near the poles.
void ChaseOrbit::Turn(const CameraContext& ctx, f32 dt) {
    constexpr f32 NearPole = 0.9f;
    const Vec3f direction = Unit(RelPos), side = SideOf(direction), down = Unit(direction ^ side);
    const f32 reach = dt * ctx.Heights(ctx.StickSpeed) * RelPos.GetNorm() / ctx.Distance();
    Vec3f move = side * (-SmoothStickX * O_Cos(Abs(direction.y)) * reach);
    if (SmoothStickY > 0 ? direction.y > -NearPole : direction.y < NearPole) move += down * (SmoothStickY * reach);
    RelPos += ConstrainTangentSpace(ConstrainInsideTangentSpace(move, ctx.signals.BlockNormal), RelPos);
}

void ChaseOrbit::PauseAfterStick(const CameraContext& ctx) {
    constexpr f32 AfterStick = 1, InTheAir = 0.01f;
    ChaseSignals& signals = ctx.signals;
    if (Abs(SmoothStickX) > StickAtRest || Abs(SmoothStickY) > StickAtRest) {
        AutoPause = SlidePause = AfterStick;
        signals.FreeGate = false;
    }
    if (!ctx.InBehindZone && !ctx.IsOnGround()) AutoPause = InTheAir;
    autoGate = AutoPause <= 0;
    if (autoGate) signals.FreeGate = true;
    signals.SlideGate = SlidePause <= 0;
    AutoPause = Max(AutoPause - ctx.dt, 0.0f);
    SlidePause = Max(SlidePause - ctx.dt, 0.0f);
}

// ---- What the camera does without the stick

void ChaseOrbit::CAM_Chase_PreferredMove(const CameraContext& ctx) {
    constexpr f32 FadeIn = 1.1f, Steers = 0.01f;
    const f32 height = ctx.PersoHeight;
    const Vec3f preferred = ctx.PreferredDir * RelPos.GetNorm();
    Vec3f way = ConstrainTangentSpace(preferred - RelPos, RelPos);
    if (way.GetNorm() > height) way = Unit(way) * height;

    // From the opposite side the camera goes around the character, not over him.
    if (preferred * RelPos < 0) {
        const Vec3f side = SideOf(preferred);
        way = Level(way) + side * (side * RelPos > 0 ? height : -height);
        way = AtLeast(ConstrainTangentSpace(way, RelPos), height);
    }

    PreferredWeight = autoGate ? Smooth(PreferredWeight, 1.0f, FadeIn, ctx.dt) : 0.0f;
    if (PreferredWeight * ctx.PreferredDir.GetNorm() > Steers) ctx.signals.FreeGate = false;
    RelPos += way * (ctx.Heights(ctx.PreferredSpeed) * ctx.dt * PreferredWeight);
}

/// Brings the camera behind the character after the player has pressed the button for it. CAM_Chase_MoveBehind then
/// moves the camera as if the character ran. This function answers the speed of that pretended run.
Vec3f ChaseOrbit::Recentre(const CameraContext& ctx, const Quat& pitch) {
    constexpr f32 Longest = 3, Speed = 10, Arrived = 0.05f;
    if (ctx.subject.stick.ResetPressed) RecentreTime = Longest, RecentreDir = ctx.PersoFront;
    BehindWeight = 1;
    RecentreTime -= ctx.dt;
    if ((Unit(pitch.Conjugate() * RelPos) + RecentreDir).GetNorm() < ctx.Heights(Arrived)) RecentreTime = 0;
    const Vec3f speed = RecentreDir * ctx.Heights(Speed);
    if (speed * RelPos <= 0) return speed;
    // From in front of the character the camera goes around him, not over him.
    const Vec3f side = SideOf(RelPos) * ctx.Heights(Speed);
    return side * speed > 0 ? side : -side;
}

/// Follows the character like a dog on a lead: when he moves sideways, the camera stays back, and so ends up behind
/// him.
void ChaseOrbit::CAM_Chase_MoveBehind(const CameraContext& ctx) {
    constexpr f32 Fade = 1.05f, SmallStep = 0.1f, PitchPull = 2;
    BehindWeight = Smooth(BehindWeight, autoGate ? ctx.BehindFactor : 0.0f, Fade, ctx.dt);
    const Quat pitch(ctx.Pitch, -SideOf(RelPos));
    if (ctx.first || ctx.Pitch == 0)
        BehindPull = true;
    else if (!autoGate && ctx.IsOnGround())
        BehindPull = false;

    const bool recentres = ctx.subject.stick.ResetPressed || RecentreTime > 0;
    const Vec3f speed = Level(recentres ? Recentre(ctx, pitch) : ctx.PersoSpeed);
    const f32 towardsCamera = speed * RelPos, time = ctx.dt * BehindWeight;
    Vec3f step = speed * time;
    if (towardsCamera < 0 && ctx.Pitch != 0 && BehindPull && ctx.IsOnGround() && step.GetNorm() < SmallStep)
        step -= Unit(Level(RelPos)) * (PitchPull * time);
    RelPos -=
        towardsCamera > 0 ? Level(ConstrainTangentSpace(step, RelPos)) : ConstrainTangentSpace(pitch * step, RelPos);
}

/// Returns the camera to its full distance. After an obstacle has pushed it closer, it waits there until the character
/// or the stick moves.
void ChaseOrbit::CAM_Chase_ConstrainToBall(const CameraContext& ctx) {
    constexpr f32 Rate = 1.15f;
    ChaseSignals& signals = ctx.signals;
    const f32 length = RelPos.GetNorm();
    if (length > 0 && (signals.KeepDistance || length > ctx.Distance())) {
        const Vec3f pull = RelPos * (Smooth(length, ctx.Distance(), Rate, ctx.dt) / length - 1);
        RelPos += ConstrainInsideTangentSpace(pull, signals.BlockNormal);
    }
    if (ctx.PersoSpeed.GetNorm() > ctx.PersoHeight || Abs(SmoothStickX) + Abs(SmoothStickY) > StickAtRest)
        signals.KeepDistance = true;
}

/// Whether the camera must jump to another place, because the character has left it behind or is too near.
bool ChaseOrbit::NeedsCut(const CameraContext& ctx) const {
    constexpr f32 LeftBehind = 1.5f; // multiples of the full distance
    // How near is too near, in multiples of the minimum distance: for the small hero, and for a human who walks towards
    // the camera.
    constexpr f32 NearRunner = 2.5f, NearHuman = 6;
    constexpr f32 Walking = 0.1f; // heights of the character per second
    if (RelPos.HGetNorm() > LeftBehind * ctx.Distance()) return true;
    if (!ctx.IsFennimar) return RelPos.GetNorm() < NearRunner * ctx.MinDistance();
    const bool comesCloser = ctx.PersoSpeed * RelPos > 0 && ctx.PersoSpeed.GetNorm() > ctx.Heights(Walking);
    return comesCloser && RelPos.GetNorm() < NearHuman * ctx.MinDistance();
}

// ---- Hard limits

/// Keeps the camera out of a cone around the character, whose tip is above the pivot. If the camera is in the cone,
/// moves it out in the direction `way`.
void ChaseOrbit::CAM_Chase_HardConstrainToBallCloseDir(const CameraContext& ctx, const Vec3f& way) {
    constexpr f32 LeastSlant = 0.707f;
    const Vec3f outward = Unit(Unit(Level(RelPos)) + VEC3F_UP);
    const f32 outside = (RelPos - VEC3F_UP * (ctx.CloseHeight * ctx.Distance())) * outward;
    if (outside < 0) RelPos -= way * (outside / Max(way * outward, LeastSlant));
}

void ChaseOrbit::CAM_Chase_HardConstrainToBallCloseDiag(const CameraContext& ctx) {
    CAM_Chase_HardConstrainToBallCloseDir(ctx, Unit(RelPos ^ (RelPos ^ VEC3F_UP)));
}

/// Keeps the camera out of the cone and at the minimum distance from the pivot. For the small hero, this distance is
/// horizontal, so the camera backs away. For a human it is a height, so the camera rises.
void ChaseOrbit::CAM_Chase_HardConstrainToBallClose(const CameraContext& ctx) {
    Vec3f way = ctx.IsFennimar ? VEC3F_UP : RelPos;
    way.CHNormalize();
    CAM_Chase_HardConstrainToBallCloseDir(ctx, way);
    RelPos += way * Max(ctx.MinDistance() - RelPos * way, 0.0f);
}

void ChaseOrbit::CAM_Chase_HardConstrainToBallUpDown(const CameraContext& ctx) {
    const f32 elevation = O_Atan2(RelPos.y, RelPos.HGetNorm());
    const f32 allowed = Max(Min(elevation, ctx.MaxElevation), ctx.MinElevation);
    if (allowed == elevation) return;
    const Quat yaw(O_Atan2(-RelPos.z, RelPos.x), VEC3F_UP);
    RelPos = yaw * (Quat(allowed, VEC3F_FRONT) * (VEC3F_RIGHT * RelPos.GetNorm()));
}

void ChaseOrbit::CAM_Chase_HardConstrainToBallFar(const CameraContext& ctx) {
    // Multiples of the full distance. Beyond `Caught`, the camera counts as stuck behind something. Beyond `Lost`, it
    // jumps back to the full distance.
    constexpr f32 Caught = 1.25f, Lost = 2;
    const f32 length = RelPos.GetNorm();
    if (length > Lost * ctx.Distance()) RelPos *= ctx.Distance() / length;
    TooFar = length > Caught * ctx.Distance();
}
