/*
 * Spreads a rectangle, a texture rectangle and a colour over four corners, which Draw hands to the
 * renderer in pixels or as vertices in the scene. KeptShapes saves the renderer's narrowing,
 * replaces it and puts it back, so nested objects must end in reverse order.
 */
#include "HudQuad.h"
#include "Globals_Z.h"

KeptShapes::KeptShapes(f32 centreX) : before(gData.MainRdr->narrowing) {
    gData.MainRdr->narrowing = Renderer_Z::KeepShapesAbout(centreX);
}

KeptShapes::~KeptShapes() { gData.MainRdr->narrowing = before; }

const Viewport_Z& ViewportOr(const Viewport_Z* viewport) {
    return viewport ? *viewport : gData.MainRdr->GetActiveViewport();
}

HudQuad::HudQuad(const HudRect& rect, const HudRect& texture, const Color& color) : alpha(color.a) {
    for (s32 i = 0; i < NbCorners; ++i) {
        // BottomLeft (i = 2) gives right = false and below = true, so it takes xMin and yMax.
        const bool right = i == TopRight || i == BottomRight, below = i >= BottomLeft;
        points[i] = {right ? rect.xMax : rect.xMin, below ? rect.yMax : rect.yMin};
        uv[i] = {right ? texture.xMax : texture.xMin, below ? texture.yMax : texture.yMin};
        colors[i] = Vec3f(color);
    }
}

void HudQuad::Draw(const COMMON_INFOS& place, const Viewport_Z& viewport, bool turned) const {
    Renderer_Z& renderer = *gData.MainRdr;
    if (!place.in3D) return renderer.Draw2DQuad(points, colors, uv, place.depth, alpha);

    const Viewport_Z& first = renderer.GetViewport(0);
    if (!first.GetCameraObject() || viewport.GetSizeX() <= 0 || viewport.GetSizeY() <= 0) return;
    Vertex3D vertices[NbCorners];
    for (s32 i = 0; i < NbCorners; ++i) {
        // Pixels become fractions of the viewport: x = 320 of 640 lands halfway along xAxis3D. A
        // size of zero has already returned above.
        const Vec3f point = place.origin3D + place.xAxis3D * (points[i].x / f32(viewport.GetSizeX())) +
                            place.yAxis3D * (points[i].y / f32(viewport.GetSizeY()));
        vertices[i] = {
            first.GetMatrixInv() * point, 1, {colors[i].x, colors[i].y, colors[i].z, Min(alpha, 1.0f)}, uv[i]};
    }
    if (!turned) return renderer.DrawStripAfterScene(vertices, 2);
    // Both faces share one diagonal and wind the same way.
    renderer.DrawFace(vertices[TopLeft], vertices[TopRight], vertices[BottomLeft]);
    renderer.DrawFace(vertices[TopRight], vertices[BottomRight], vertices[BottomLeft]);
}
