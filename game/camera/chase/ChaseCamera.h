/// The camera of normal play. It stays behind and above the character, turns with the stick and keeps out of walls.
/// Most of its lengths are in heights of the character, so that the same rules suit the small hero and a human.
///
/// The steps of a frame: ChaseObserver finds out what the character is doing and which settings suit that
/// (CameraContext), ChaseTarget finds the look-at, ChaseOrbit and ChaseCollision the eye, and ChaseFinish smooths both.
/// The camera keeps its state during the shots of a cutscene.
#pragma once

#include "ChaseFinish.h"
#include "ChaseOrbit.h"
#include "ChaseTarget.h"

class ChaseCamera {
public:
    explicit ChaseCamera(CameraView& newView) : view(newView) {}

    /// `restart`: starts again behind the character, without smoothing. The first update must do so. It also happens
    /// when the character is suddenly far away.
    void Update(const CameraSubject& subject, CameraProbes& probes, const Viewport_Z& viewport, f32 dt, bool restart);
    /// How strongly speed blurs the screen, 0 to 1.
    f32 GetBlur() const { return BlurAmount; }

private:
    bool HasLeftTrail(const CameraContext& ctx);

    CameraView& view;
    ChaseSignals signals;
    ChaseObserver observer;
    ChaseTarget target;
    ChaseOrbit orbit;
    ChaseFinish finish;

    std::optional<Vec3f> Trail; ///< a recent place of the character; if he is suddenly far from it, the camera restarts
    f32 FovDeg = 0, BlurAmount = 0;
};
