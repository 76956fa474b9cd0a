/// Finds the place of the chase camera: an offset from a pivot near the look-at, which a series of steps changes each
/// frame. The stick comes first. For a second after it has been used, the camera turns less and less by itself.
#pragma once

#include "ChaseCollision.h"

class ChaseOrbit {
public:
    /// Answers the position of the eye.
    Vec3f CAM_Chase_ComputePosition(const CameraContext& ctx, const Vec3f& target);

private:
    void Restart(const CameraContext& ctx);
    void ReadStick(const CameraContext& ctx);
    void PauseAfterStick(const CameraContext& ctx);
    void CAM_Chase_PlayerMove(const CameraContext& ctx);
    void Turn(const CameraContext& ctx, f32 dt);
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
    bool TooFar = false;               ///< the camera is stuck too far away, behind something; the stick has no effect
    f32 AutoPause = 0, SlidePause = 0; ///< seconds until the camera may turn by itself, and slide away from walls
    bool autoGate = true;              ///< the camera may move behind the character, and to its preferred place
    f32 BehindWeight = 1, PreferredWeight = 1;
    /// Whether the camera returns faster to the Pitch of its settings while the character runs away from it. The player
    /// ends this by turning the camera.
    bool BehindPull = true;
    f32 RecentreTime = 0; ///< seconds left to turn behind the character
    Vec3f RecentreDir = VEC3F_FRONT;
};
