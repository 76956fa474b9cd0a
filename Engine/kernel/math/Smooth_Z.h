/// Moves a value smoothly towards a target, equally fast at every frame rate. With a rate of r, 1/r of the distance is
/// left after 33 ms. With 1 or less, nothing moves. `FastSmooth` (Math_Z.h) is a fast approximation for rates near 1.
///
///     speed = Smooth(speed, wantedSpeed, 1.2f, dt);
#pragma once

#include "Exact_Z.h"
#include "Math_Z.h"

/// The fraction of the distance that is covered in `dt` seconds.
inline f32 SmoothPart(f32 rate, f32 dt) { return rate > 1 ? 1 - ExactPow(rate, -dt / 0.033f) : 0.0f; }

inline f32 Smooth(f32 from, f32 to, f32 rate, f32 dt) {
    return Abs(to - from) < 1e-6f ? to : from + (to - from) * SmoothPart(rate, dt);
}

inline Vec3f Smooth(const Vec3f& from, const Vec3f& to, f32 rate, f32 dt) {
    return (to - from).GetNorm2() < 1e-6f ? to : from + (to - from) * SmoothPart(rate, dt);
}

/// Turns the shorter way around.
inline Quat Smooth(const Quat& from, Quat to, f32 rate, f32 dt) {
    if (from.x * to.x + from.y * to.y + from.z * to.z + from.w * to.w < 0) to = {-to.x, -to.y, -to.z, -to.w};
    return to * from.Conjugate() * SmoothPart(rate, dt) * from;
}

constexpr f32 TunedFrame = 1.0f / 30; ///< the game was tuned with frames of this length, in seconds
/// Multiply a change by this if it was tuned for each frame. The answer is 0.5 at 60 frames a second, for example, and
/// at most 1.
constexpr f32 PartOfTunedFrame(f32 dt) { return Min(dt / TunedFrame, 1.0f); }

/// Applies a dead zone: values up to `halfWidth` from 0 become 0, and all others move towards 0 by `halfWidth`.
constexpr f32 Windowize(f32 value, f32 halfWidth) {
    return value < 0 ? Min(value + halfWidth, 0.0f) : Max(value - halfWidth, 0.0f);
}
