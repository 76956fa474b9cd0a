/*
 * Projects a point through the viewport's inverse matrix and divides by its depth;
 * CAM_GetPosInView then shifts the result to the viewport's corner.
 */
#include "ScreenPlace.h"
#include "Viewport_Z.h"

bool CAM_Get2DPos(const Viewport_Z* view, const Vec3f& point, Vec2f& out, f32& depth) {
    constexpr f32 LeastDepth = 0.1f;
    const Vec3f seen = view->GetMatrixInv() * point;
    const s32 width = view->GetSizeX(), height = view->GetSizeY();
    depth = seen.z;
    out = {0.5f, 0.5f};
    // This also rules out a division by zero here and in CAM_GetPosInView. `depth` is set even
    // when the answer is false.
    if (seen.z <= LeastDepth || width <= 0 || height <= 0) return false;
    const f32 x = f32(view->GetPosX() + width / 2) + view->GetHSize() * seen.x / seen.z;
    const f32 y = f32(view->GetPosY() + height / 2) - view->GetVSize() * seen.y / seen.z;
    out = {x / f32(width), y / f32(height)};
    return true;
}

bool CAM_GetPosInView(const Viewport_Z* view, const Vec3f& point, Vec2f& out, f32& depth) {
    if (!CAM_Get2DPos(view, point, out, depth)) return false;
    // In a viewport 320 wide at x = 320, the centre is 480 / 320 = 1.5, and 1.5 - 1 = 0.5.
    out.x -= f32(view->GetPosX()) / f32(view->GetSizeX());
    out.y -= f32(view->GetPosY()) / f32(view->GetSizeY());
    return true;
}
