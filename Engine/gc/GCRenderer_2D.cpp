/*
 * Takes the renderer's calls for quads, lines and text on the screen, and for text at a point in
 * space. Every body here is empty, so a call draws nothing and changes no state, and a caller may
 * make these calls in any order.
 */
#include "GCRenderer_Z.h"

void GCRenderer_Z::DrawQuad(const Vec2f& min, const Vec2f& max, const Color& color, f32 depth) {}
void GCRenderer_Z::DrawQuad(const Vec2f& min, const Vec2f& max, const Vec2f& uv0, const Vec2f& uv1, const Vec3f& color,
                            f32 depth) {}
void GCRenderer_Z::Draw2DQuad(const Vec2f& min, const Vec2f& max, const Vec2f& uv0, const Vec2f& uv1, const Color& top,
                              const Color& bottom, f32 depth) {}
void GCRenderer_Z::Draw2DQuad(const Vec2f (&corners)[4], const Vec3f (&colors)[4], const Vec2f (&uv)[4], f32 depth,
                              f32 alpha) {}
void GCRenderer_Z::DrawLine(const Vec2f& from, const Vec2f& to, const Color& color, f32 depth) {}
void GCRenderer_Z::DrawString(const Vec2f& position, const char* text, const Color& color, f32 depth, f32 scale) {}
void GCRenderer_Z::DrawString(const Vec3f& point, const char* text, const Color& color) {}
// To build: quads, lines and text.
