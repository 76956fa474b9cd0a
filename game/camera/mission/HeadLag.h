/// The look-at of the camera of chase missions: it stays low when the character jumps, and catches up ever faster.
#pragma once

#include "Math_Z.h"

class Viewport_Z;

class HeadLag {
public:
    /// How he has moved in this frame.
    struct Step {
        Vec3f from, to;
        f32 aboveGround;
        f32 dt;
    };

    void Clear() { lag = 0; }
    void EaseOut(f32 dt);
    /// The look-at for that head. With a viewport the lag gives way, so that he stays in its picture.
    Vec3f CAM_GetHeadChase(const Vec3f& head, const Step& step, const Viewport_Z* keepOnScreen);
    /// The same after CameraCommand::HeadLag has switched the lag off.
    static Vec3f WithoutLag(const Vec3f& head) { return head + VEC3F_UP * AboveHead; }

private:
    static constexpr f32 AboveHead = 0.2f;

    void KeepOnScreen(const Viewport_Z& viewport, const Vec3f& position);
    void CatchUp(f32 rise, const Step& step);

    f32 lag = 0;               ///< how far below the head it looks
    f32 CurSpeedAltitudeC = 0; ///< units a second at which it catches up
};
