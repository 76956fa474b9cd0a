/*
 * Draws icons and pie gauges as textured quads. An icon with an angle goes through TurnedQuad, any
 * other through UprightQuad; both give a HudQuad that is drawn at once. A gauge is a row of quads,
 * each between two edges from EdgeOf, so neighbours share the same points and leave no gap.
 */
#include "BaseInGameDatas_G.h"
#include "Globals_Z.h"
#include "HudQuad.h"
#include "Material_Z.h"
#include "Renderer_Z.h"

// The angle is in radians. Both components are computed from the old vector before it is
// overwritten.
void Rotate_Vecteur(Vec2f& vector, f32 angle) {
    const f32 sine = std::sin(angle), cosine = std::cos(angle);
    vector = {vector.x * cosine - vector.y * sine, vector.x * sine + vector.y * cosine};
}

// ---- Icons

namespace {

void TurnAbout(const Vec2f& centre, Vec2f (&points)[HudQuad::NbCorners], f32 angle) {
    for (Vec2f& point : points) {
        point = point - centre;
        Rotate_Vecteur(point, angle);
        point += centre;
    }
}

// Uses the whole picture and one colour: textureRect, scale, offset, gradient, fill and flip count
// only for an icon with angle 0.
HudQuad TurnedQuad(const ICONDRAW& icon) {
    HudQuad quad(icon.rect, WholeTexture, icon.color);
    if (icon.rotateTexture)
        TurnAbout(WholeTexture.Centre(), quad.uv, icon.angle);
    else
        TurnAbout(icon.rect.Centre(), quad.points, icon.angle);
    return quad;
}

/// Moves a corner towards another until only the fraction `fill` of their distance is left. The picture and the
/// gradient are cut, not squeezed.
void CutEdge(HudQuad& quad, HudQuad::Corner stays, HudQuad::Corner moves, f32 fill) {
    // A negative fill leaves the edge whole, as 1 does. With ends at 100 and 300, a fill of 0.25
    // moves the corner to 150.
    if (fill < 0 || fill >= 1) return;
    const auto cut = [&](auto& values) { values[moves] = values[stays] + (values[moves] - values[stays]) * fill; };
    cut(quad.points), cut(quad.uv), cut(quad.colors);
}

HudQuad UprightQuad(const ICONDRAW& icon) {
    using enum HudQuad::Corner;
    const HudRect& part = icon.textureRect;
    const Vec2f &scale = icon.textureScale, &offset = icon.textureOffset;
    // The scale acts on the far corner only, before the offset: a part from 0 to 1 with scale 2
    // and offset 0.5 runs from 0.5 to 2.5.
    HudQuad quad(
        icon.rect,
        {part.xMin + offset.x, part.yMin + offset.y, part.xMax * scale.x + offset.x, part.yMax * scale.y + offset.y},
        icon.color);
    if (icon.gradient != Gradient::None) {
        const bool downwards = icon.gradient == Gradient::Downwards;
        quad.colors[TopLeft] = quad.colors[downwards ? TopRight : BottomLeft] = Vec3f(icon.gradientFrom);
        quad.colors[BottomRight] = quad.colors[downwards ? BottomLeft : TopRight] = Vec3f(icon.gradientTo);
    }
    // The gradient must be set by now, since the cut shortens it too. Opposite edges get the same
    // fill to keep the icon a rectangle; what stays is the left and upper part.
    CutEdge(quad, TopLeft, TopRight, icon.fillX), CutEdge(quad, BottomLeft, BottomRight, icon.fillX);
    CutEdge(quad, TopLeft, BottomLeft, icon.fillY), CutEdge(quad, TopRight, BottomRight, icon.fillY);
    // Flipping comes after the cut, so it mirrors just the part of the picture that is left.
    if (icon.flipX)
        std::swap(quad.uv[TopLeft], quad.uv[TopRight]), std::swap(quad.uv[BottomLeft], quad.uv[BottomRight]);
    if (icon.flipY)
        std::swap(quad.uv[TopLeft], quad.uv[BottomLeft]), std::swap(quad.uv[TopRight], quad.uv[BottomRight]);
    return quad;
}

} // namespace

void BaseInGameDatas_G::DrawIconInVp(const ICONDRAW& icon) {
    gData.MainRdr->SetActiveMaterial(icon.material.Get());
    const bool turned = icon.angle != 0;
    (turned ? TurnedQuad(icon) : UprightQuad(icon)).Draw(icon, ViewportOr(icon.viewport), turned);
}

// ---- Pie gauges

namespace {

/// An edge at which a segment begins or ends.
struct CakeEdge {
    Vec2f outer, inner;
    Vec2f outerUV, innerUV;
    Vec3f color;
};

/// Finds the edge at which the segment `index` begins. `v` is its texture coordinate along the arc.
CakeEdge EdgeOf(const CAKEPARTDRAW& cake, s32 index, f32 v) {
    const auto ray = [&](f32 angle) { return Vec2f(std::cos(angle), cake.verticalScale * std::sin(angle)); };
    const f32 share = f32(index) / f32(cake.segments);
    const f32 angle = cake.startAngle + share * (cake.endAngle - cake.startAngle);
    CakeEdge edge = {cake.centre + ray(angle) * cake.outerRadius,
                     cake.centre + ray(angle) * cake.innerRadius,
                     {1, v},
                     {0, v},
                     Vec3f(BlendColors(cake.startColor, cake.endColor, share))};
    // The inner arc becomes the outer one, shifted along the middle direction, instead of a
    // smaller arc around the same centre.
    if (cake.constantThickness)
        edge.inner = edge.outer - ray((cake.startAngle + cake.endAngle) / 2) * (cake.outerRadius - cake.innerRadius);
    if (cake.radialTexture) {
        // The texture keeps a true circle, even when verticalScale flattens the gauge.
        const Vec2f direction(std::cos(angle), std::sin(angle));
        edge.outerUV = cake.textureCentre + direction * cake.textureOuterRadius;
        edge.innerUV = cake.textureCentre + direction * cake.textureInnerRadius;
    }
    return edge;
}

} // namespace

void BaseInGameDatas_G::DrawCakePart(const CAKEPARTDRAW& cake) {
    Material_Z* material = cake.material.Get();
    if (material) material->EnableRenderFlag(RenderFlag::ClampU | RenderFlag::ClampV);
    gData.MainRdr->SetActiveMaterial(material);

    for (s32 i = 0; i < cake.segments; ++i) {
        // With 4 segments, segment 1 shows 0.25 to 0.5 of the texture along the arc, or all of it
        // with texturePerSegment.
        CakeEdge a = EdgeOf(cake, i, cake.texturePerSegment ? 0 : f32(i) / f32(cake.segments));
        CakeEdge b = EdgeOf(cake, i + 1, cake.texturePerSegment ? 1 : f32(i + 1) / f32(cake.segments));
        if (cake.endAngle < cake.startAngle) std::swap(a, b); // otherwise the quad would show its back
        // The opacity of the start colour holds for the whole gauge.
        gData.MainRdr->Draw2DQuad({a.outer, b.outer, a.inner, b.inner}, {a.color, b.color, a.color, b.color},
                                  {a.outerUV, b.outerUV, a.innerUV, b.innerUV}, GaugeDepth, cake.startColor.a);
    }
}
