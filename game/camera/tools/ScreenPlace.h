/// Where a point of the world appears on the screen.
#pragma once

#include "Math_Z.h"

class Viewport_Z;

/// `out` times the viewport's size is the pixel: 0 to 1 on a full screen, y downwards. False, and the middle, for what
/// lies behind the camera or hardly before it.
bool CAM_Get2DPos(const Viewport_Z* view, const Vec3f& point, Vec2f& out, f32& depth);
/// The same from the viewport's own corner: 0 to 1 wherever it lies on a split screen.
bool CAM_GetPosInView(const Viewport_Z* view, const Vec3f& point, Vec2f& out, f32& depth);
