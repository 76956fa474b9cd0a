/// What the steps of the chase camera work with in one frame: the followed character as he is now, and the camera that
/// suits what he is doing.
#pragma once

#include "CameraMath.h"
#include "CameraSubject.h"

class CameraProbes;
struct CameraView;

/// What the steps tell each other from frame to frame.
struct ChaseSignals {
    bool CutRequest = false;        ///< the camera is to jump to a free place
    bool SnapOffset = false;        ///< the eye takes its new place unsmoothed
    bool KeepDistance = false;      ///< it backs off to its distance; not while something is in its way
    bool FreeGate = true;           ///< neither the stick nor a preferred direction steers it
    bool SlideGate = true;          ///< it may slide along walls
    Vec3f BlockNormal = VEC3F_NULL; ///< away from what it touches

    /// Seconds for which one direction of the stick is ignored. Positive y lowers the camera.
    struct StickBlocks {
        f32 NegX = 0, PosX = 0, NegY = 0, PosY = 0;
    } Block;
};

/// Lengths are counted in heights of the character, unless they say otherwise; rates are those of `Smooth`.
struct ChaseParameters {
    f32 DistFactor = 2.5f;
    f32 MinDistFactor = 0.1f, CloseHeight = 0.5f; ///< parts of the distance: how near it comes, beside and above
    f32 SphereFactor = 0.6f;                      ///< the radius that it keeps free around itself
    f32 TargetUp = 1, TargetFront = 0.33f;        ///< the look-at, from the character
    f32 PivotUp = 0.5f;                           ///< what it circles, from the look-at
    f32 ProbeFactor = 0.5f;                       ///< from where on the character the side probes start
    f32 Pitch = 0;                                ///< radians; negative lifts the camera
    f32 FovDeg = 95;
    f32 Blur = 0;

    f32 StickSpeed = 15, TargetYSpeed = 5; ///< per second
    f32 StickRate = 2, RelTargetRate = 1.05f, TargetYRate = 1.5f, FinalRate = 10;

    f32 BehindFactor = 1, SlideFactor = 1; ///< how much it trails the character, and slides along walls
    Vec3f PreferredDir = VEC3F_NULL;       ///< from the pivot to where it likes to be; null: nowhere
    f32 PreferredSpeed = 0;                ///< per second
};

/// What the character is doing, as far as the camera cares.
struct ChaseDoings {
    bool IsFennimar = false, InPlatformZone = false, InBehindZone = false;
    bool IsWallClimbing = false, IsGrabbing = false, IsOnPole = false;
    bool IsOnRope = false, IsOnBeam = false, IsRopeUTurn = false, IsPointJump = false, IsLanding = false;
    bool IsOnBall = false, IsRafting = false, IsOnBumper = false, IsSliding = false, IsDashing = false;
};

struct CameraContext : ChaseParameters, ChaseDoings {
    CameraContext(const CameraSubject& followed, CameraProbes& level, ChaseSignals& shared, f32 step, bool restart)
        : subject(followed), probes(level), signals(shared), dt(step), first(restart) {}

    // In units of the world.
    f32 Heights(f32 count) const { return count * PersoHeight; }
    f32 Distance() const { return Heights(DistFactor); }
    f32 MinDistance() const { return MinDistFactor * Distance(); }
    f32 Radius() const { return Heights(SphereFactor); }
    Vec3f PersoMiddle() const { return PersoPos + VEC3F_UP * Heights(0.5f); }
    bool IsOnGround() const { return RefHeight < 0.01f; }
    bool IsStanding() const { return IsOnGround() && PersoSpeed.GetNorm() < Heights(0.1f); }
    /// The offset from the pivot in that direction, at the camera's distance and pitch.
    Vec3f CAM_Chase_ComputeInitialPosition(const Vec3f& direction) const;

    const CameraSubject& subject;
    CameraProbes& probes;
    ChaseSignals& signals;
    f32 dt;
    bool first; ///< every step places itself afresh instead of smoothing

    f32 PersoHeight = 1;
    Vec3f PersoPos = VEC3F_NULL, PersoFront = VEC3F_FRONT, PersoSpeed = VEC3F_NULL;
    f32 RefHeight = 0;    ///< how high he has jumped; the camera doesn't follow that
    f32 MinElevation = 0; ///< radians: the camera sinks no lower below its pivot
    static constexpr f32 MaxElevation = 0.95f;
};

/// Fills each frame's context, and remembers what that takes.
class ChaseObserver {
public:
    void CAM_Chase_InitCameraContext(CameraContext& ctx, const CameraView& view);

private:
    void MeasureSpeed(CameraContext& ctx);
    void MeasureJump(CameraContext& ctx);

    Vec3f PrevPersoPos = VEC3F_NULL;
    f32 RefGroundY = 0; ///< the ground that he jumped from, or higher ground that he has come over since
    f32 MinElevation = 0;
};

/// To the end of a block the camera's probes pass through the character, his load and his vehicle.
class PassThroughSubject {
public:
    explicit PassThroughSubject(const CameraContext& context);
    ~PassThroughSubject();
    PassThroughSubject(const PassThroughSubject&) = delete;
    PassThroughSubject& operator=(const PassThroughSubject&) = delete;

private:
    const CameraContext& ctx;
};
