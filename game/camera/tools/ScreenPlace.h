/// Converts points of the world to positions on the screen.
#pragma once

#include "Math_Z.h"

class Viewport_Z;

/// `out` multiplied by the viewport's size is the pixel. On a full screen `out` is 0 to 1, and y points down. For a
/// point behind the camera, or too close in front of it, answers false, and `out` is the middle.
bool CAM_Get2DPos(const Viewport_Z* view, const Vec3f& point, Vec2f& out, f32& depth);
/// The same, measured from the viewport's own corner: 0 to 1 even on a split screen.
bool CAM_GetPosInView(const Viewport_Z* view, const Vec3f& point, Vec2f& out, f32& depth);
