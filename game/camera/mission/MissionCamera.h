/// The camera of chase missions. If the mission has a path for the camera, the camera moves along it ahead of the
/// character and looks back at him. Otherwise it follows him, and the stick moves it along a curve of distances and
/// heights. This camera also films the playable fish, from above.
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
    /// The data of one frame.
    struct Shot {
        const Node_Z& node;           ///< the node that the camera follows
        const CameraSubject* subject; ///< null when the node has no mover
        CAM_COMMUNICATION& order;     ///< the operands of the camera's commands; Update clears `Dir`
        CameraProbes& probes;
        const Viewport_Z& viewport;
        CamJoy stick{};
        f32 dt = 0;
        /// `restart`: the camera starts again near the character, and glides from there to where it should be. With
        /// `cut` it jumps there instead. `cut` alone has no effect.
        bool restart = false, cut = false;
        bool forceDirection = false; ///< true: the eye goes where order.Dir points; for a null Dir, behind him
        bool withoutLag = false;
        const Spline_Z* path = nullptr;
        Node_Z* pathNode = nullptr;
    };

    explicit MissionCamera(CameraView& newView) : view(newView) {}
    /// Returns the camera to its first state. Call it before the first update, too.
    void Reset();
    void Update(Shot shot);

private:
    enum class Preset { Runner, Apprentice, Fish };
    enum class Climb { None, Wall, Pole };
    /// A point of the preset's curve.
    struct Framing {
        f32 distance; ///< horizontal
        f32 slope;    ///< height of the eye for each unit of distance
        f32 lookUp;   ///< how far the look-at is raised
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
    /// Sets the far clip. Answers the point towards which the level's camera zone turns the camera; null for none.
    Vec3f UpdateFar(const Shot& shot);
    void CAM_ChaseSmoothParams(const Shot& shot, f32 haste, bool orbit);
    /// The place of an eye at that horizontal distance from the look-at, raised by the slope.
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
    /// Answers the offset from the look-at to the eye for a camera that follows the slope of the ground.
    Vec3f FeelGround(const Shot& shot, const Doings& doings);

    CameraView& view;

    Preset PresetIndex = Preset::Runner;
    Vec3f MiddlePoint = VEC3F_NULL; ///< the middle point of the preset's curve
    Spline_Z PresetSpline;
    f32 DefaultRatio = 0, CurRatio = 0;

    Vec3f ChasePlayerPos = VEC3F_NULL, ChasePrevPlayerPos = VEC3F_NULL;
    Vec3f ChaseSpeed = VEC3F_NULL, ChaseFacing = VEC3F_FRONT;
    f32 ClimbTime = -1; ///< seconds for which the camera still treats the character as climbing
    f32 AbovePath = 0;  ///< the height of the look-at above the path when the character last stood
    HeadLag headLag;

    Vec3f EyeGoal = VEC3F_NULL;
    f32 ExtraHeight = 0; ///< added to Framing::slope, to raise or lower the eye, for example below a ceiling
    Vec3f GroundNormal = VEC3F_UP, GroundNormalHit = VEC3F_UP;
    bool EyeOnGround = false;
    std::optional<f32> SmoothFar;
};
