/// The last steps of the chase camera: it smooths eye and look-at, and fits the lens to the place.
#pragma once

#include "CameraContext.h"

class Viewport_Z;

class ChaseFinish {
public:
    void CAM_Chase_FinalSmoothStep(const CameraContext& ctx, const Vec3f& target, const Vec3f& eye, CameraView& view);
    /// As far off as the room around the eye allows, for the sake of the depth buffer.
    f32 CAM_Chase_ComputeMinimumNear(const CameraContext& ctx, const Vec3f& eye, const Viewport_Z& viewport);
    f32 CAM_Chase_ComputeCurrentFar(const CameraContext& ctx, const Vec3f& eye);

private:
    Vec3f EyeOffset = VEC3F_NULL; ///< from the look-at
    f32 FinalRate = 1;
    f32 FinalRateDelay = 0; ///< seconds since a brisker rate is wanted
    f32 NearClear = 0;      ///< the radius around the eye that is known to be free
    f32 NearProbeTime = 0;
    f32 SmoothFar = 0;
};
