/// The camera of chase missions, and of the fish. Where the chase has a path for it, it runs ahead on that and looks
/// back at him. Elsewhere it follows him at a distance and height that the stick chooses from a curve.
///
/// Sources: MissionCamera.cpp (presets, the path, the first frame, smoothing), MissionCamera_Follow.cpp.
#pragma once

#include "CameraSubject.h"
#include "CameraView.h"
#include "Camera_G.h"
#include "HeadLag.h"
#include "Spline_Z.h"

class CameraProbes;

class MissionCamera {
public:
    /// What it works with in one frame.
    struct Shot {
        const Node_Z& node;           ///< whom it follows
        const CameraSubject* subject; ///< null when that has no mover
        CAM_COMMUNICATION& order;     ///< its direction is used up
        CameraProbes& probes;
        const Viewport_Z& viewport;
        CamJoy stick{};
        f32 dt = 0;
        bool restart = false, cut = false; ///< it places itself afresh; with both, it doesn't glide at all
        bool forceDirection = false;       ///< it goes to that of the order, or behind him
        bool withoutLag = false;
        const Spline_Z* path = nullptr;
        Node_Z* pathNode = nullptr;
    };

    explicit MissionCamera(CameraView& newView) : view(newView) {}
    /// Before the first update, too.
    void Reset();
    void Update(Shot shot);

private:
    enum class Preset { Runner, Apprentice, Fish };
    enum class Climb { None, Wall, Pole };
    /// A point of the preset's curve.
    struct Framing {
        f32 distance; ///< level
        f32 slope;    ///< height for each unit of that
        f32 lookUp;   ///< of the look-at
    };
    struct Doings {
        bool raft = false, rope = false, uTurn = false, ball = false, slide = false;
        Climb climb = Climb::None;
    };

    void RebuildParameters();
    Framing GetFraming() const;
    void ChoosePreset(const Shot& shot);
    Doings Observe(const Shot& shot);
    void CAM_ChaseFirstFrame(const Shot& shot);
    Vec3f CAM_GetHeadChase(const Shot& shot, f32 dt, bool keepOnScreen);
    /// Answers the direction that the level's zone imposes; null for none.
    Vec3f UpdateFar(const Shot& shot);
    void CAM_ChaseSmoothParams(const Shot& shot, f32 haste, bool orbit);
    /// So far from the look-at along a level direction, and raised.
    Vec3f EyeAt(const Vec3f& direction, f32 distance, f32 slope) const;

    void RunAhead(const Shot& shot);

    // `away` leads from the look-at to the eye.
    void Follow(Shot& shot, const Doings& doings, Framing framing);
    void FitFraming(const Doings& doings, Framing& framing);
    void AimAtHim(const Shot& shot, const Doings& doings, f32 lookUp, bool first);
    void WatchFish(const Shot& shot, f32 haste);
    void ImposeDirection(Shot& shot, const Doings& doings, const Vec3f& ofZone, Vec3f& away);
    void ObeyStick(const Shot& shot, Vec3f& away, Framing& framing);
    void TurnAway(f32 dt, Vec3f& away) const;
    void KeepView(f32 dt, const Framing& framing, Vec3f& away);
    void DuckCeiling(const Shot& shot, const Doings& doings, const Framing& framing, const Vec3f& away);
    /// Answers where the eye stands from the look-at while it keeps to the ground.
    Vec3f FeelGround(const Shot& shot, const Doings& doings);

    CameraView& view;

    Preset PresetIndex = Preset::Runner;
    Vec3f MiddlePoint = VEC3F_NULL; ///< of the curve
    Spline_Z PresetSpline;
    f32 DefaultRatio = 0, CurRatio = 0;

    Vec3f ChasePlayerPos = VEC3F_NULL, ChasePrevPlayerPos = VEC3F_NULL;
    Vec3f ChaseSpeed = VEC3F_NULL, ChaseFacing = VEC3F_FRONT;
    f32 ClimbTime = -1; ///< seconds for which it still frames a climber
    f32 AbovePath = 0;  ///< so high it looked when he last stood
    HeadLag headLag;

    Vec3f EyeGoal = VEC3F_NULL;
    f32 ExtraHeight = 0; ///< adds to the slope
    Vec3f GroundNormal = VEC3F_UP, GroundNormalHit = VEC3F_UP;
    bool EyeOnGround = false;
    std::optional<f32> SmoothFar;
};
