/// Converts points of the world to positions on the screen.
#pragma once

#include "Math_Z.h"

class Viewport_Z;

/// Finds where a point of the world appears on the screen. `out` is measured from the screen's upper left corner, y
/// down, in widths and heights of the viewport. For a point behind the camera, or too close in front of it, answers
/// false, and `out` is (0.5, 0.5).
bool CAM_Get2DPos(const Viewport_Z* view, const Vec3f& point, Vec2f& out, f32& depth);
/// The same, measured from the viewport's own corner: what is in view is between 0 and 1, even on a split screen.
bool CAM_GetPosInView(const Viewport_Z* view, const Vec3f& point, Vec2f& out, f32& depth);
