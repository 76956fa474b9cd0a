/// The look-at of the camera in chase missions. It stays low when the character jumps, and then catches up faster and
/// faster.
#pragma once

#include "Math_Z.h"

class Viewport_Z;

class HeadLag {
public:
    /// The character's movement in this frame.
    struct Step {
        Vec3f from, to;
        f32 aboveGround;
        f32 dt;
    };

    void Clear() { lag = 0; }
    void EaseOut(f32 dt);
    /// The look-at for a head at that place. With a viewport, changes the lag so that the character stays on the
    /// screen.
    Vec3f CAM_GetHeadChase(const Vec3f& head, const Step& step, const Viewport_Z* keepOnScreen);
    /// The look-at to use while the lag is switched off (CameraCommand::HeadLag).
    static Vec3f WithoutLag(const Vec3f& head) { return head + VEC3F_UP * AboveHead; }

private:
    static constexpr f32 AboveHead = 0.2f;

    void KeepOnScreen(const Viewport_Z& viewport, const Vec3f& position);
    void CatchUp(f32 rise, const Step& step);

    f32 lag = 0;               ///< how far the look-at is below the head
    f32 CurSpeedAltitudeC = 0; ///< the speed at which it catches up, in units per second
};
