/*
 * Helpers that keep directions and smoothed values within limits. They hold no state; the last
 * SpeedSmooth keeps its own in the caller's `lead`.
 */
#include "CameraMath.h"
#include "Trigo_Z.h"

Vec3f ConstrainTangentSpace(const Vec3f& v, Vec3f normal) {
    return normal.CNormalize() ? v - normal * (v * normal) : v;
}

Vec3f ConstrainInsideTangentSpace(const Vec3f& v, const Vec3f& normal) {
    return v * normal < 0 ? ConstrainTangentSpace(v, normal) : v;
}

void CAM_LimitAngle(Vec3f& direction, f32 downLimit, f32 upLimit) {
    constexpr f32 Upright = 0.999999f;
    const bool rises = direction.y > 0;
    const f32 limit = rises ? upLimit : downLimit;
    // The tangent is the height for a level length of 1, so a limit of 45 degrees gives a slope of
    // 1 or -1.
    const f32 slope = rises ? O_Tan(limit) : -O_Tan(limit);
    const f32 level = direction.HGetNorm();
    if (Abs(direction.y) > Upright)
        direction = {1, slope, 0};
    else if (level > 0 && O_ATan(Abs(direction.y) / level) > limit)
        direction = Unit({direction.x / level, slope, direction.z / level});
}

f32 CAM_SpeedSmooth(f32 from, f32 to, f32 rate, f32 dt, f32 maxSpeed) {
    return Clamp(Smooth(from, to, rate, dt), from - maxSpeed * dt, from + maxSpeed * dt);
}

Vec3f CAM_SpeedSmooth(const Vec3f& from, const Vec3f& to, f32 rate, f32 dt, f32 maxSpeed) {
    const Vec3f next = Smooth(from, to, rate, dt);
    // Limits the length of the whole step, not each axis, so its direction is kept.
    const f32 way = (next - from).GetNorm(), most = maxSpeed * dt;
    return way > most ? from + (next - from) * (most / way) : next;
}

f32 SpeedSmooth(f32 from, f32 to, f32 rate, f32 dt, f32& lead, f32 maxSpeed, f32 maxAbove, f32 maxBelow) {
    // `lead` runs to the goal at limited speed and the value is smoothed towards it. When the
    // error leaves its range, `lead` jumps to the goal.
    lead += Clamp(to - lead, -maxSpeed * dt, maxSpeed * dt);
    const f32 error = Smooth(from, lead, rate, dt) - to;
    if (error > maxAbove || error < -maxBelow) lead = to;
    return to + Clamp(error, -maxBelow, maxAbove);
}
