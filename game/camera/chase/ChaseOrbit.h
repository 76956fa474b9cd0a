/// Where the chase camera wants to be: an offset from a pivot above the look-at, which a chain of steps changes each
/// frame. The stick comes first, and for a second after it nothing else turns the camera.
#pragma once

#include "ChaseCollision.h"

class ChaseOrbit {
public:
    /// The eye.
    Vec3f CAM_Chase_ComputePosition(const CameraContext& ctx, const Vec3f& target);

private:
    void Restart(const CameraContext& ctx);
    void ReadStick(const CameraContext& ctx);
    void PauseAfterStick(const CameraContext& ctx);
    void CAM_Chase_PlayerMove(const CameraContext& ctx);
    void CAM_Chase_PreferredMove(const CameraContext& ctx);
    void CAM_Chase_MoveBehind(const CameraContext& ctx);
    Vec3f Recentre(const CameraContext& ctx, const Quat& pitch);
    void CAM_Chase_ConstrainToBall(const CameraContext& ctx);
    bool NeedsCut(const CameraContext& ctx) const;

    // Hard limits
    void CAM_Chase_HardConstrainToBallCloseDir(const CameraContext& ctx, const Vec3f& way);
    void CAM_Chase_HardConstrainToBallCloseDiag(const CameraContext& ctx);
    void CAM_Chase_HardConstrainToBallClose(const CameraContext& ctx);
    void CAM_Chase_HardConstrainToBallUpDown(const CameraContext& ctx);
    void CAM_Chase_HardConstrainToBallFar(const CameraContext& ctx);

    Vec3f RelPos = VEC3F_BACK; ///< from the pivot to the eye
    ChaseCollision collision;

    f32 SmoothStickX = 0, SmoothStickY = 0;
    bool TooFar = false;               ///< it is caught behind something: the stick rests
    f32 AutoPause = 0, SlidePause = 0; ///< seconds until it turns, and slides, by itself again
    bool autoGate = true;              ///< it trails the character, and goes where it prefers to be
    f32 BehindWeight = 1, PreferredWeight = 1;
    bool BehindPull = true; ///< it takes up its pitch while he runs; not after the player chose another
    f32 RecentreTime = 0;   ///< seconds left to come round behind him
    Vec3f RecentreDir = VEC3F_FRONT;
};
