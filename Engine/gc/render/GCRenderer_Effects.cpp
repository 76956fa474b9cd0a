#include "DrawInfo_Z.h"
#include "GCRenderer_Z.h"
#include "Globals_Z.h"
#include "SystemDatas_Z.h"
#include "Trigo_Z.h"

using namespace DrawStateFlag;

namespace {
/// The draw state of the effects that SceneEffects lays over the scene.
constexpr u16 Overlay = ColorWrite | AlphaWrite | NoAlphaTest;
constexpr Vec2f Whole = VEC2F_ONE; ///< a texture's size, when its corners are (0, 0) and (1, 1)
constexpr f32 OverlayDepth = 1;

Vec2f Corner(const DrawInfo_Z& info) { return {info.x, info.y}; }
Vec2f Size(const DrawInfo_Z& info) { return {info.width, info.height}; }
} // namespace

// ---- Copies of the frame

void GCRenderer_Z::RetreiveFrameBuffer(const DrawInfo_Z& info, bool halfSize) {
    GXTexObj& copy = halfSize ? halfFrameTexture : frameTexture;
    copyToTexture(copy, TruncToU32(info.x), TruncToU32(info.y), TruncToU32(info.width), TruncToU32(info.height),
                  halfSize);
    GXLoadTexObj(copy, GXTexMapID::Map0);
}

void GCRenderer_Z::ImmediatQuad(const Vec2f& uv0, const Vec2f& uv1, const Vec2f& p0, const Vec2f& p1, const Vec2f& size,
                                const Color& color, f32 z) {
    const Vec2f st0(uv0.x / size.x, uv0.y / size.y), st1(uv1.x / size.x, uv1.y / size.y);
    const GXColor rgba = ToGXColor(color);
    const auto corner = [&](f32 x, f32 y, f32 s, f32 t) {
        vertexF32(x, y, -z);
        vertexColor(rgba);
        vertexF32(s, t);
    };
    SetIdentity();
    SetOrthographic();
    DirectStreams.SetVtxDesc();
    begin(GXPrimitive::Quads, VertexFormat::ColorUV, 4);
    corner(p0.x, p0.y, st0.x, st0.y);
    corner(p1.x, p0.y, st1.x, st0.y);
    corner(p1.x, p1.y, st1.x, st1.y);
    corner(p0.x, p1.y, st0.x, st1.y);
    end();
    SetPerspective();
}

// ---- Effects

/// Darkens what is in shadow: there, the shadow volumes have raised the frame's alpha above one half.
void GCRenderer_Z::ShadowPass(const DrawInfo_Z& info) {
    constexpr Color Darkness = {0.1f, 0.1f, 0.1f, 1};
    SetRenderContext(RenderContext::ShadowPass);
    SetRenderBlendOp(RenderFlag::Subtract);
    DrawState(ColorWrite | AlphaWrite | HalfAlpha);
    DisableFog();
    NoOmnis();
    RetreiveFrameBuffer(info, false);
    ImmediatQuad(VEC2F_NULL, Whole, Corner(info), Corner(info) + Size(info), Whole, Darkness, OverlayDepth);
}

void GCRenderer_Z::SceneEffects(const DrawInfo_Z& info) {
    if (!IsEffectFlag(EffectFlag::SpecialVision | EffectFlag::RadialBlur | EffectFlag::Bloom)) return;
    RetreiveFrameBuffer(info, true);
    DisableFog();
    NoOmnis();
    if (IsEffectFlag(EffectFlag::SpecialVision)) SpecialWarpZone(info);
    if (IsEffectFlag(EffectFlag::RadialBlur)) RadialMBlur(info);
    if (IsEffectFlag(EffectFlag::Bloom)) {
        constexpr Color AsItIs = {0.5f, 0.5f, 0.5f, 1};
        SetRenderBlendOp(RenderFlag::Add);
        SetRenderContext(RenderContext::Bloom);
        DrawState(Overlay);
        ImmediatQuad(VEC2F_NULL, Whole, Corner(info), Corner(info) + Size(info), Whole, AsItIs, OverlayDepth);
    }
}

void GCRenderer_Z::SpecialWarpZone(const DrawInfo_Z& info) {
    constexpr f32 Wobble = 0.005f;
    if (const Material_Z* look = gData.SystemDatas->GetSonarMaterial().Get()) DrawMagnified(info, *look, 30, Wobble);
}

void GCRenderer_Z::RadialMBlur(const DrawInfo_Z& info) {
    if (const Material_Z* look = gData.SystemDatas->GetRadialBlurMaterial().Get()) DrawMagnified(info, *look, 10, 0);
}

/// Draws four copies of the viewport on top of it, each enlarged a little more than the one before. A copy is
/// transparent in the middle and gets more opaque towards its rim. `look`: its colours tint the copies, its opacity and
/// parameters say how opaque they get. `steps`: corners of the rim; `wobble`: how far the picture swings at the rim.
void GCRenderer_Z::DrawMagnified(const DrawInfo_Z& info, const Material_Z& look, s32 steps, f32 wobble) {
    constexpr s32 MaxSteps = 30, NbRings = 4, WobbleShift = 6;
    constexpr f32 Shrink = 0.025f; // each copy shows this much less of the viewport than the one before
    constexpr f32 FullCircle = 2 * Pi;
    constexpr f32 Half = 128;

    Vec2f directions[MaxSteps + 1]; // sine and cosine
    f32 swing[MaxSteps];
    const f32 time = GetAbsoluteTime();
    for (s32 i = 0; i <= steps; ++i) O_SinCos(directions[i], f32(i) * FullCircle / f32(steps));
    for (s32 i = 0; i < steps; ++i) swing[i] = wobble * O_Sin(2 * time + 4 * f32(i) * FullCircle / f32(steps));

    const auto tint = [](const Vec3f& c, f32 alpha) {
        return GXColor{TruncToU8(Half * c.x), TruncToU8(Half * c.y), TruncToU8(Half * c.z), TruncToU8(alpha)};
    };
    const Vec2f centre = Corner(info) + Size(info) * 0.5f;
    const f32 radius = std::sqrt(info.width * info.width + info.height * info.height) / 2;
    const f32 strengths[NbRings] = {look.GetParams().x, look.GetParams().y, look.GetParams().z, look.GetParams().w};

    SetRenderContext(RenderContext::TexturedSolid);
    SetRenderBlendOp(RenderFlag::Blend);
    DrawState(Overlay);
    SetIdentity();
    SetOrthographic();
    DirectStreams.SetVtxDesc();
    for (s32 ring = 0; ring < NbRings; ++ring) {
        const f32 shown = 1 - Shrink * f32(ring + 1);
        const GXColor rim = tint(look.GetEmissive(), 2 * look.GetOpacity() * strengths[ring]);
        begin(GXPrimitive::TriangleFan, VertexFormat::ColorUV, u16(steps + 2));
        vertexF32(centre.x, centre.y, -OverlayDepth);
        vertexColor(tint(look.GetDiffuse(), 0));
        vertexF32(0.5f, 0.5f);
        for (s32 i = 0; i <= steps; ++i) {
            const f32 moved = swing[(i + WobbleShift * (ring + 1)) % steps];
            const Vec2f out = {radius * directions[i].y, radius * directions[i].x};
            const f32 part = ring == 0 ? shown + moved : shown - moved;
            vertexF32(centre.x + out.x, centre.y + out.y, -OverlayDepth);
            vertexColor(rim);
            vertexF32(0.5f + part * out.x / info.width, 0.5f + part * out.y / info.height);
        }
        end();
    }
    SetPerspective();
}

// ---- Visibility queries

namespace {
constexpr f32 QuerySize = 16; // pixels

struct QueryStreams final : StreamList_Z {
    void SetVtxDesc() override { describeVertex({.position = GXSource::Direct}); }
};
constinit QueryStreams queryStreams;
} // namespace

s32 GCRenderer_Z::PushVizQuery(const DrawInfo_Z& info, const Vec3f& point) {
    if (nbVizQueries == MaxVizQueries) return -1;
    constexpr u32 ListSize = 96;
    DisplayList_Z& list = vizQueries[nbVizQueries];
    if (list.GetSize() == 0 && !list.SetSize(ListSize)) return -1;
    ++nbVizQueries;

    const f32 half = QuerySize / 2 * point.z / info.viewport->GetHSize();
    list.BeginRecord();
    begin(GXPrimitive::TriangleStrip, VertexFormat::PositionOnly, 4);
    for (const Vec2f& corner : {Vec2f(-half, -half), Vec2f(half, -half), Vec2f(-half, half), Vec2f(half, half)})
        vertexF32(point.x + corner.x, point.y + corner.y, -point.z);
    end();
    list.EndRecord();
    return PushADraw(&queryStreams, &list, RenderContext::VizQuery);
}

/// Runs a visibility query: measures how much of a small square can be seen. The smaller the visible part, the fainter
/// are the draws that are linked to the query. False when nothing of the square can be seen.
bool GCRenderer_Z::RunVizQuery(const ExtPrimitiveInfo_Z& draw) {
    SetIdentity(); // the square is in camera space already
    DrawState(DepthTest | NoAlphaTest);
    const u32 visible = countVisiblePixels({draw.list->GetData(), draw.list->GetCurSize()});
    if (visible == 0) return false;
    GXSetTevColor(1, {255, 0, 0, TruncToU8(255 * f32(visible) / (QuerySize * QuerySize))});
    return true;
}
