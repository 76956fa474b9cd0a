/*
 * Draws the two bars as quads whose height follows a count of drawn frames: MoveIn sets the count
 * and the full heights, Draw advances it.
 */
#include "RtcBands_Z.h"
#include "Renderer_Z.h"

void RtcBands_Z::MoveIn(u32 value, s32 viewportHeight) {
    // The result is kept in a byte, hence the limit: 60 percent of 480 is 288 and becomes 255.
    const auto pixels = [&](u8 percent) { return u8(Clamp(viewportHeight * percent / 100, 0, 255)); };
    on = true;
    nbSteps = u8(value >> 16), step = 0;
    top = pixels(u8(value >> 8)), bottom = pixels(u8(value));
}

void RtcBands_Z::Draw(const Viewport_Z& viewport) {
    constexpr f32 Depth = 1;
    // With nbSteps = 4, successive frames get 0, 0.25, 0.5, 0.75, then 1. With 0 steps it is 1 at
    // once, without a division.
    f32 shown = step < nbSteps ? f32(step++) / f32(nbSteps) : 1.0f;
    if (!on) shown = 1 - shown;

    // While the bars move, their inner edges are soft.
    const Color inner = {color.r, color.g, color.b, shown};
    const Vec2f min = {f32(viewport.GetPosX()), f32(viewport.GetPosY())};
    const Vec2f max = min + Vec2f(f32(viewport.GetSizeX()), f32(viewport.GetSizeY()));
    Renderer_Z& renderer = *viewport.GetRenderer();
    renderer.SetBlankMaterial();
    if (const f32 height = std::trunc(f32(top) * shown); height > 0)
        renderer.DrawShadedQuad(min, {max.x, min.y + height}, color, inner, Depth);
    if (const f32 height = std::trunc(f32(bottom) * shown); height > 0)
        renderer.DrawShadedQuad({min.x, max.y - height}, max, inner, color, Depth);
}
