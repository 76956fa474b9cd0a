/*
 * Keeps the look-at low while the character rises and lets it catch up later. The frame's vertical
 * movement changes the lag, and the answer is the head minus that lag. The catching-up speed lasts
 * from frame to frame, until his height is steady or KeepOnScreen shifts the lag.
 */
#include "HeadLag.h"
#include "ScreenPlace.h"
#include "Smooth_Z.h"

Vec3f HeadLag::CAM_GetHeadChase(const Vec3f& head, const Step& step, const Viewport_Z* keepOnScreen) {
    constexpr f32 Still = 0.01f;
    if (keepOnScreen) KeepOnScreen(*keepOnScreen, step.to);
    if (Abs(step.aboveGround) < Still && lag == 0) return head;

    const f32 way = step.to.y - step.from.y, rise = step.dt > 0 ? way / step.dt : 0.0f;
    if (rise < -Still) {
        // The drop comes off the lag, so the look-at keeps its height until the head has come down
        // to it: a lag of 0.5 and a drop of 0.2 leave 0.3.
        lag = Max(lag + way, 0.0f);
    } else if (rise < Still) {
        CurSpeedAltitudeC = 0;
        EaseOut(step.dt);
    } else {
        lag += way;
        CatchUp(rise, step);
    }
    return head - VEC3F_UP * lag;
}

void HeadLag::EaseOut(f32 dt) {
    constexpr f32 Rate = 1.7f;
    lag = Smooth(lag, 0.0f, Rate, dt);
}

void HeadLag::CatchUp(f32 rise, const Step& step) {
    constexpr f32 Gain = 0.1f, FarBehind = 0.2f, FastRise = 1.5f, Overtaking = 0.5f;
    f32& speed = CurSpeedAltitudeC;
    if (lag > step.aboveGround)
        speed += Gain;
    else if (lag > FarBehind)
        speed = rise > FastRise ? rise + Overtaking : Min(speed + Gain, rise);
    else
        speed = Min(speed, rise);
    lag -= speed * step.dt;
}

void HeadLag::KeepOnScreen(const Viewport_Z& viewport, const Vec3f& position) {
    constexpr s32 MaxTries = 50;
    constexpr f32 Top = 0.2f, Bottom = 1, LeastShift = 0.05f, Gain = 0.1f, MostShift = 2;
    f32 shift = 0, depth;
    Vec2f seen;
    for (s32 i = 0; i < MaxTries && CAM_GetPosInView(&viewport, position + VEC3F_UP * shift, seen, depth); ++i) {
        if (seen.y < Top)
            shift -= LeastShift + Gain * (Top - seen.y);
        else if (seen.y > Bottom)
            shift += LeastShift + Gain * (seen.y - Bottom);
        else
            break;
    }
    if (shift == 0) return;
    // A negative shift means that he is too high on the screen. It shrinks the lag, which raises
    // the look-at.
    lag += Clamp(shift, -MostShift, MostShift);
    CurSpeedAltitudeC = 0;
}
