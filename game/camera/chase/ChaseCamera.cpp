/*
 * Runs a chase frame on a fresh context; near, far, field of view and blur follow once the eye is
 * placed.
 */
#include "ChaseCamera.h"
#include "CameraView.h"

void ChaseCamera::Update(const CameraSubject& subject, CameraProbes& probes, const Viewport_Z& viewport, f32 dt,
                         bool restart) {
    constexpr f32 LensRate = 1.2f;
    CameraContext ctx(subject, probes, signals, dt, restart);
    observer.CAM_Chase_InitCameraContext(ctx, view);
    // Needs the position and height that the observer has just filled in. The observer itself has
    // already run unrestarted; only the later steps start afresh.
    if (HasLeftTrail(ctx)) ctx.first = true;

    {
        const PassThroughSubject passing(ctx);
        const Vec3f lookAt = target.CAM_Chase_ComputeTarget(ctx);
        finish.CAM_Chase_FinalSmoothStep(ctx, lookAt, orbit.CAM_Chase_ComputePosition(ctx, lookAt), view);
    }

    // In the block above, the camera's collision queries ignore the character. Here they find him again, so that the
    // near clip doesn't cut into him.
    view.Near = finish.CAM_Chase_ComputeMinimumNear(ctx, view.CurPos, viewport);
    view.WantedFar = finish.CAM_Chase_ComputeCurrentFar(ctx, view.CurPos);
    // FovDeg starts at 0, so without a restart on the first update the view would widen from
    // nothing.
    FovDeg = ctx.first ? ctx.FovDeg : Smooth(FovDeg, ctx.FovDeg, LensRate, dt);
    view.Fov = FovDeg * CameraDegree;
    BlurAmount = ctx.first ? ctx.Blur : Smooth(BlurAmount, ctx.Blur, LensRate, dt);
}

bool ChaseCamera::HasLeftTrail(const CameraContext& ctx) {
    constexpr f32 Step = 0.5f, Leap = 10;
    const Vec3f place = ctx.PersoMiddle();
    const f32 way = (place - Trail.value_or(place)).GetNorm();
    // `way` keeps the old distance, so a leap restarts the camera once. For a height of 0.2, the
    // trail moves beyond 0.1 units and a leap is over 2.
    if (!Trail || way > ctx.Heights(Step)) Trail = place;
    return way > ctx.Heights(Leap);
}
