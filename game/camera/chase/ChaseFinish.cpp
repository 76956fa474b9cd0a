#include "ChaseFinish.h"
#include "CameraProbes.h"
#include "CameraView.h"
#include "EditedCamera.h"
#include "Viewport_Z.h"

void ChaseFinish::CAM_Chase_FinalSmoothStep(const CameraContext& ctx, const Vec3f& target, const Vec3f& eye,
                                            CameraView& view) {
    constexpr f32 OffsetRate = 2, RecoveryDelay = 1, RecoveryRate = 1.05f;
    const bool snaps = ctx.first || ctx.signals.SnapOffset;
    ctx.signals.SnapOffset = false;
    EyeOffset = snaps ? eye - target : Smooth(EyeOffset, eye - target, OffsetRate, ctx.dt);

    // FinalRate is how quickly the camera follows the character. When the settings ask for a slower rate, it applies at
    // once. When they ask for a faster one, the rate starts to rise after a second, and gradually.
    FinalRateDelay += ctx.dt;
    if (ctx.first || FinalRate >= ctx.FinalRate)
        FinalRate = ctx.FinalRate, FinalRateDelay = 0;
    else if (FinalRateDelay > RecoveryDelay)
        FinalRate = Smooth(FinalRate, ctx.FinalRate, RecoveryRate, ctx.dt);

    // Smooth only the horizontal movement: the heights are smooth already.
    const auto follow = [&](Vec3f& point, const Vec3f& goal) {
        point = ctx.first || view.Jumps ? goal : Smooth(point, goal, FinalRate, ctx.dt);
        point.y = goal.y;
    };
    follow(view.CurTarget, target);
    follow(view.CurPos, target + EyeOffset);
}

/// The near clip whose corners are `distance` away from the eye, if the viewport fills the screen.
static f32 CAM_Chase_ConvertDistToNear(f32 distance, const Viewport_Z& viewport) {
    const f32 wideness = 0.75f * f32(viewport.GetSizeX()) / f32(Max(viewport.GetSizeY(), 1)); // 1 at 4:3
    return distance / Vec3f(viewport.GetHRatio() * wideness, viewport.GetVRatio(), 1).GetNorm();
}

f32 ChaseFinish::CAM_Chase_ComputeMinimumNear(const CameraContext& ctx, const Vec3f& eye, const Viewport_Z& viewport) {
    constexpr f32 FirstClear = 0.01f, MostClear = 0.5f, Growth = 0.25f, ProbePeriod = 0.05f;
    constexpr f32 Margin = 0.025f, MostNear = 0.3f;
    if (ctx.first) NearClear = FirstClear, NearProbeTime = 2 * ProbePeriod;
    if (ctx.IsOnRope || ctx.IsOnBeam) return CameraView::DefaultNear;

    NearProbeTime += ctx.dt;
    if (NearProbeTime > ProbePeriod) {
        NearClear = Min(NearClear + Growth * NearProbeTime, MostClear);
        NearProbeTime = 0;
        ColSphereResults contacts;
        ctx.probes.GetContacts({eye, NearClear}, contacts);
        // The free radius ends at the nearest surface. It is 0 when the eye is behind a surface, where the distance is
        // negative.
        for (const ColSphereResult_Z& contact : contacts) NearClear = Clamp(contact.Dist, 0.0f, NearClear);
    }
    return Clamp(CAM_Chase_ConvertDistToNear(NearClear, viewport) - Margin, CameraView::DefaultNear, MostNear);
}

f32 ChaseFinish::CAM_Chase_ComputeCurrentFar(const CameraContext& ctx, const Vec3f& eye) {
    constexpr f32 Rate = 1.1f, MaxSpeed = 10;
    const f32 far = CAM_EditedCameraFar(ctx.probes.world, eye);
    return SmoothFar = ctx.first ? far : CAM_SpeedSmooth(SmoothFar, far, Rate, ctx.dt, MaxSpeed);
}
