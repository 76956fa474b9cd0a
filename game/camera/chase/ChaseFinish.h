/// The last steps of the chase camera: smooths the eye and the look-at, and sets the near and far clips.
#pragma once

#include "CameraContext.h"

class Viewport_Z;

class ChaseFinish {
public:
    void CAM_Chase_FinalSmoothStep(const CameraContext& ctx, const Vec3f& target, const Vec3f& eye, CameraView& view);
    /// The near clip. The more free space there is around the eye, the farther away it is, which makes the depth buffer
    /// more precise.
    f32 CAM_Chase_ComputeMinimumNear(const CameraContext& ctx, const Vec3f& eye, const Viewport_Z& viewport);
    f32 CAM_Chase_ComputeCurrentFar(const CameraContext& ctx, const Vec3f& eye);

private:
    Vec3f EyeOffset = VEC3F_NULL; ///< from the look-at to the eye
    f32 FinalRate = 1;            ///< how quickly the camera follows the character
    /// Seconds for which the settings have asked for a higher FinalRate. After one second, FinalRate starts to rise.
    f32 FinalRateDelay = 0;
    f32 NearClear = 0; ///< the radius of the free space around the eye
    f32 NearProbeTime = 0;
    f32 SmoothFar = 0;
};
