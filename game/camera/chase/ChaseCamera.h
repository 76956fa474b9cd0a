/// The camera of normal play: behind and above the character, turned by the stick, out of walls. All its lengths are
/// counted in heights of the character, so that the same rules frame a runner and a human.
///
/// A frame: ChaseObserver says what he is doing and what camera suits that (CameraContext), ChaseTarget what to look
/// at, ChaseOrbit and ChaseCollision from where, and ChaseFinish smooths it. It keeps its state while another mode
/// runs.
#pragma once

#include "ChaseFinish.h"
#include "ChaseOrbit.h"
#include "ChaseTarget.h"

class ChaseCamera {
public:
    explicit ChaseCamera(CameraView& newView) : view(newView) {}

    /// `restart`: it places itself afresh, as it does when he is suddenly far away. The first update must.
    void Update(const CameraSubject& subject, CameraProbes& probes, const Viewport_Z& viewport, f32 dt, bool restart);
    /// How much speed smears the picture, 0 to 1.
    f32 GetBlur() const { return BlurAmount; }

private:
    bool HasLeftTrail(const CameraContext& ctx);

    CameraView& view;
    ChaseSignals signals;
    ChaseObserver observer;
    ChaseTarget target;
    ChaseOrbit orbit;
    ChaseFinish finish;

    std::optional<Vec3f> Trail; ///< where he was a step ago
    f32 FovDeg = 0, BlurAmount = 0;
};
