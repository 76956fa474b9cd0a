/*
 * Draws a textured quad straight away, by switching to an orthographic projection and going back
 * to perspective afterwards.
 */
#include "GCRenderer_Z.h"

void GCRenderer_Z::RetreiveFrameBuffer(const DrawInfo_Z& info, bool halfSize) {}

void GCRenderer_Z::ImmediatQuad(const Vec2f& uv0, const Vec2f& uv1, const Vec2f& p0, const Vec2f& p1, const Vec2f& size,
                                const Color& color, f32 z) {
    // uv0 and uv1 are in the same units as size: an x of 64 with a size of 128 gives 0.5.
    const Vec2f st0(uv0.x / size.x, uv0.y / size.y), st1(uv1.x / size.x, uv1.y / size.y);
    const GXColor rgba = ToGXColor(color);
    const auto corner = [&](f32 x, f32 y, f32 s, f32 t) {
        // Each vertex must send position, color and texture coordinates in this order.
        vertexF32(x, y, -z);
        vertexColor(rgba);
        vertexF32(s, t);
    };
    SetIdentity();
    SetOrthographic();
    describeVertex({.position = GXSource::Direct, .color = GXSource::Direct, .texture0 = GXSource::Direct});
    // The count of 4 must match the calls of corner, which go around the quad's edge.
    begin(GXPrimitive::Quads, VertexFormat::ColorUV, 4);
    corner(p0.x, p0.y, st0.x, st0.y);
    corner(p1.x, p0.y, st1.x, st0.y);
    corner(p1.x, p1.y, st1.x, st1.y);
    corner(p0.x, p1.y, st0.x, st1.y);
    end();
    SetPerspective();
}

s32 GCRenderer_Z::PushVizQuery(const DrawInfo_Z& info, const Vec3f& point) { return -1; }
// To build: frame copies, the effects of the draw groups, visibility queries.
