/// The data that the steps of the chase camera share in one frame: the state of the followed character, and the camera
/// settings that suit what he is doing.
#pragma once

#include "CameraMath.h"
#include "CameraSubject.h"

class CameraProbes;
struct CameraView;

/// Requests and findings that the steps pass on to each other and to the next frame.
struct ChaseSignals {
    bool CutRequest = false; ///< the camera must jump to a free place
    bool SnapOffset = false; ///< the eye's offset from the look-at changes without smoothing
    /// Whether a camera that is too close returns to its full distance. False after a restart or an obstacle, until the
    /// character or the stick moves.
    bool KeepDistance = false;
    /// What the camera may do when there is a wall beside it. true: slide away from the wall. false: come closer to the
    /// character, because the stick or a preferred direction steers the camera, or the stick has just done so.
    bool FreeGate = true;
    /// Whether a slide away from a wall may continue. False while the stick is used, and for a second after: the slide
    /// then slows down and ends.
    bool SlideGate = true;
    Vec3f BlockNormal = VEC3F_NULL; ///< points away from the surface that the camera touches

    /// For how many seconds each direction of the stick is ignored. Pushing the stick towards positive y lowers the
    /// camera.
    struct StickBlocks {
        f32 NegX = 0, PosX = 0, NegY = 0, PosY = 0;
    } Block;
};

/// The settings of the camera. Lengths are in heights of the character unless they say otherwise. Rates are for
/// `Smooth`.
struct ChaseParameters {
    f32 DistFactor = 2.5f;
    /// Limits for a camera that is close to the character, as fractions of the full distance.
    /// - MinDistFactor: the minimum distance.
    /// - CloseHeight: the minimum height above the pivot for a camera that is right above the character. Farther out,
    ///   the camera may be lower.
    f32 MinDistFactor = 0.1f, CloseHeight = 0.5f;
    f32 SphereFactor = 0.6f;               ///< the radius of the free space that the camera needs
    f32 TargetUp = 1, TargetFront = 0.33f; ///< the look-at, measured from the character
    f32 PivotUp = 0.5f;                    ///< how far the pivot, which the camera circles, is above the look-at
    f32 ProbeFactor = 0.5f;                ///< the height on the character where the side probes start
    f32 Pitch = 0;                         ///< radians; negative lifts the camera
    f32 FovDeg = 95;
    f32 Blur = 0;

    f32 StickSpeed = 15, TargetYSpeed = 5; ///< in heights of the character per second
    f32 StickRate = 2, RelTargetRate = 1.05f, TargetYRate = 1.5f, FinalRate = 10;

    f32 BehindFactor = 1, SlideFactor = 1; ///< how strongly it moves behind the character, and away from walls
    Vec3f PreferredDir = VEC3F_NULL;       ///< from the pivot to the preferred place of the camera; null for none
    f32 PreferredSpeed = 0;                ///< how fast the camera moves there: 10 is steady, 20 is brisk
};

/// What the character is doing, as far as it matters to the camera.
struct ChaseDoings {
    bool IsFennimar = false, InPlatformZone = false, InBehindZone = false;
    bool IsWallClimbing = false, IsGrabbing = false, IsOnPole = false;
    bool IsOnRope = false, IsOnBeam = false, IsRopeUTurn = false, IsPointJump = false, IsLanding = false;
    bool IsOnBall = false, IsRafting = false, IsOnBumper = false, IsSliding = false, IsDashing = false;
};

struct CameraContext : ChaseParameters, ChaseDoings {
    CameraContext(const CameraSubject& followed, CameraProbes& level, ChaseSignals& shared, f32 step, bool restart)
        : subject(followed), probes(level), signals(shared), dt(step), first(restart) {}

    // These four functions return lengths in world units. `count` is a length in heights of the character.
    f32 Heights(f32 count) const { return count * PersoHeight; }
    f32 Distance() const { return Heights(DistFactor); }
    f32 MinDistance() const { return MinDistFactor * Distance(); }
    f32 Radius() const { return Heights(SphereFactor); }
    Vec3f PersoMiddle() const { return PersoPos + VEC3F_UP * Heights(0.5f); }
    bool IsOnGround() const { return RefHeight < 0.01f; }
    bool IsStanding() const { return IsOnGround() && PersoSpeed.GetNorm() < Heights(0.1f); }
    /// The offset from the pivot to the camera in that direction, at the camera's distance and pitch.
    Vec3f CAM_Chase_ComputeInitialPosition(const Vec3f& direction) const;

    const CameraSubject& subject;
    CameraProbes& probes;
    ChaseSignals& signals;
    f32 dt;
    bool first; ///< every step starts again without smoothing

    f32 PersoHeight = 1;
    Vec3f PersoPos = VEC3F_NULL, PersoFront = VEC3F_FRONT, PersoSpeed = VEC3F_NULL;
    f32 RefHeight = 0;    ///< how high the character has jumped, up to a limit; the look-at doesn't rise with him
    f32 MinElevation = 0; ///< radians; the lowest angle of the camera, seen from its pivot
    static constexpr f32 MaxElevation = 0.95f;
};

/// Fills the context of each frame, and keeps what it needs from the last one.
class ChaseObserver {
public:
    void CAM_Chase_InitCameraContext(CameraContext& ctx, const CameraView& view);

private:
    void MeasureSpeed(CameraContext& ctx);
    void MeasureJump(CameraContext& ctx);

    Vec3f PrevPersoPos = VEC3F_NULL;
    f32 RefGroundY = 0; ///< the height of the highest ground that has been below the character since he last stood
    f32 MinElevation = 0;
};

/// While this object exists, the camera's probes pass through the character, his load and his vehicle.
class PassThroughSubject {
public:
    explicit PassThroughSubject(const CameraContext& context);
    ~PassThroughSubject();
    PassThroughSubject(const PassThroughSubject&) = delete;
    PassThroughSubject& operator=(const PassThroughSubject&) = delete;

private:
    const CameraContext& ctx;
};
