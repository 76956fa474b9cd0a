/*
 * Places rectangles, lines and text on the screen. The quad methods build four corners in strip
 * order and give them to draw2D, with a flag that tells whether the quad is transparent; DrawLine
 * issues its vertices itself. Textured quads use the material that is active at the call, so it
 * must be set before. The Draw2DQuad methods measure from the active viewport's corner and narrow
 * x, while DrawQuad takes screen positions as they are. Text passes through fontString, which
 * comes back to DrawQuad for each glyph.
 */
#include "Camera_Z.h"
#include "GCRenderer_Z.h"
#include "Material_Z.h"

/// The z coordinate for a depth. It is never in front of the near plane, where nothing can be seen.
static f32 ScreenZ(f32 depth) { return -Max(depth, Renderer_Z::CurrentNear); }

/// A rectangle's corners in the order of a strip.
static void SetCorners(Draw2D_Z::Vertex (&corners)[4], const Vec2f& min, const Vec2f& max, const Vec2f& uv0,
                       const Vec2f& uv1, f32 depth) {
    // The order is top left, top right, bottom left, bottom right: i = 2 gives right = false and
    // below = true. Callers rely on it when they give the top colour to corners 0 and 1.
    for (s32 i = 0; i < 4; ++i) {
        const bool right = i % 2, below = i / 2;
        corners[i].position = {right ? max.x : min.x, below ? max.y : min.y, ScreenZ(depth)};
        corners[i].uv = {right ? uv1.x : uv0.x, below ? uv1.y : uv0.y};
    }
}

// Without a material, a quad counts as opaque.
static f32 Opacity(const Material_Z* material) { return material ? Min(material->GetOpacity(), 1.0f) : 1; }

void GCRenderer_Z::DrawQuad(const Vec2f& min, const Vec2f& max, const Color& color, f32 depth) {
    DrawShadedQuad(min, max, color, color, depth);
}

void GCRenderer_Z::DrawShadedQuad(const Vec2f& min, const Vec2f& max, const Color& top, const Color& bottom,
                                  f32 depth) {
    Draw2D_Z::Vertex corners[4];
    SetCorners(corners, min, max, VEC2F_NULL, VEC2F_NULL, depth);
    for (s32 i = 0; i < 4; ++i) corners[i].color = ToGXColor(i < 2 ? top : bottom);
    // One transparent end is enough to make the whole quad transparent.
    draw2D.AddQuad(nullptr, Min(top.a, bottom.a) < 1, corners);
}

void GCRenderer_Z::DrawQuad(const Vec2f& min, const Vec2f& max, const Vec2f& uv0, const Vec2f& uv1, const Vec3f& color,
                            f32 depth) {
    Draw2D_Z::Vertex corners[4];
    SetCorners(corners, min, max, uv0, uv1, depth);
    // The corners keep an alpha of 1; the material's opacity only decides the transparency flag
    // below.
    for (Draw2D_Z::Vertex& corner : corners) corner.color = ToGXColor({color.x, color.y, color.z, 1});
    draw2D.AddQuad(activeMaterial, Opacity(activeMaterial) < 1, corners);
}

void GCRenderer_Z::Draw2DQuad(const Vec2f& min, const Vec2f& max, const Vec2f& uv0, const Vec2f& uv1, const Color& top,
                              const Color& bottom, f32 depth) {
    const f32 alpha = Min(Min(top.a, bottom.a), Opacity(activeMaterial));
    const Viewport_Z& viewport = GetActiveViewport();
    const Vec2f origin = {f32(viewport.GetPosX()), f32(viewport.GetPosY())};
    Draw2D_Z::Vertex corners[4];
    // Only the offset within the viewport is narrowed, not the viewport's own origin.
    SetCorners(corners, origin + Vec2f(narrowing.Apply(min.x), min.y), origin + Vec2f(narrowing.Apply(max.x), max.y),
               uv0, uv1, depth);
    for (s32 i = 0; i < 4; ++i) {
        const Color& color = i < 2 ? top : bottom;
        corners[i].color = ToGXColor({color.r, color.g, color.b, color.a * alpha});
    }
    draw2D.AddQuad(activeMaterial, alpha < 1, corners);
}

void GCRenderer_Z::Draw2DQuad(const Vec2f (&points)[4], const Vec3f (&colors)[4], const Vec2f (&uv)[4], f32 depth,
                              f32 alpha) {
    // Opacity is at most 1, so this also caps an alpha that the caller passes too high.
    alpha = Min(alpha, Opacity(activeMaterial));
    const Viewport_Z& viewport = GetActiveViewport();
    Draw2D_Z::Vertex corners[4];
    // The points are taken as they come, so the caller must give them in the order of a strip, not
    // around the outline.
    for (s32 i = 0; i < 4; ++i)
        corners[i] = {{f32(viewport.GetPosX()) + narrowing.Apply(points[i].x), f32(viewport.GetPosY()) + points[i].y,
                       ScreenZ(depth)},
                      ToGXColor({colors[i].x, colors[i].y, colors[i].z, alpha}),
                      uv[i]};
    draw2D.AddQuad(activeMaterial, alpha < 1, corners);
}

void GCRenderer_Z::DrawLine(const Vec2f& from, const Vec2f& to, const Color& color, f32) {
    constexpr f32 Depth = 1;
    // The caller's material isn't put back afterwards, so a textured quad that follows needs its
    // material set again.
    SetActiveMaterial(nullptr);
    SetRenderContext(RenderContext::Textured);
    SetIdentity();
    SetOrthographic();
    describeVertex({.position = GXSource::Direct, .color = GXSource::Direct});
    // The count must match the number of vertices sent before end().
    begin(GXPrimitive::Lines, VertexFormat::ColorOnly, 2);
    for (const Vec2f& end : {from, to}) {
        vertexF32(end.x, end.y, -Depth);
        vertexColor(ToGXColor(color));
    }
    end();
    SetPerspective();
}

// ---- Text

void GCRenderer_Z::DrawString(const Vec2f& position, const char* text, const Color& color, f32 depth, f32 scale) {
    fontString.DrawString(*this, position, text, color, depth, scale);
}

// The point is in camera space, with z as its distance ahead. The text keeps the same size at any
// distance.
void GCRenderer_Z::DrawString(const Vec3f& point, const char* text, const Color& color) {
    const Viewport_Z& viewport = GetActiveViewport();
    const Camera_Z* camera = viewport.GetCameraObject();
    // Leaving out points at or behind the camera also keeps the divisions below from dividing by
    // zero.
    if (!camera || point.z <= 0 || point.z > camera->GetFarClip()) return;
    // Camera y points up but screen y points down, hence the minus. With a centre of (320, 240)
    // and both sizes 320, the point (1, 1, 4) lands at (400, 160).
    const Vec2f position = {viewport.GetHCenter() + point.x * viewport.GetHSize() / point.z,
                            viewport.GetVCenter() - point.y * viewport.GetVSize() / point.z};
    constexpr f32 BehindNear = 0.01f;
    // A point nearer than the near plane still gets its text, moved just behind that plane: with a
    // near clip of 0.1, a z of 0.05 becomes 0.11.
    DrawString(position, text, color, Max(point.z, camera->GetNearClip() + BehindNear), 1);
}
