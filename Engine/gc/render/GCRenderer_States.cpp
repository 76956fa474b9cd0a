/*
 * Turns the engine's state bits, render flags and materials into graphics library calls, skipping
 * draw state, blending and textures that are already set. drawState, blendOp and activeMaterial
 * remember what was set last, so code that changes the same state by another way must reset them.
 * Lights come first: SetRenderContext reads them to choose channels and stages, and SetMaterial
 * multiplies the object's colour into the material's. SetMaterial also hands its flags to
 * SetRenderBlendOp, which sets the culling through DrawState. Matrices are converted to the
 * graphics processor's form before they are kept or loaded.
 */
#include "Bitmap_Z.h"
#include "GCRenderer_Z.h"
#include "Globals_Z.h"
#include "Material_Z.h"
#include "SystemDatas_Z.h"
#include "TextureManager_Z.h"
#include <algorithm>
#include <iterator>

// ---- Draw state and blending

void GCRenderer_Z::DrawState(u16 state) {
    using namespace DrawStateFlag;
    constexpr u8 AboveHalf = 0x80, BelowHalf = 0x7F;
    // A call may cover two flags, so a change in either one sends both values again. From
    // OpaqueState (0x8F) to TransparentState (0x0D), the difference is 0x82: depth and culling are
    // sent, nothing else.
    const u16 changed = drawState ^ state;
    // Without DepthTest, the comparison becomes Always instead of being switched off, so depth can
    // still be written. ClearZBuffer needs this to replace nearer depths with its own.
    if (changed & (DepthTest | DepthWrite))
        GXSetZMode(state & DepthTest ? GXCompare::LessEqual : GXCompare::Always, state & DepthWrite);
    // The alpha must be strictly greater than the reference: without flags, 1 passes and 0
    // doesn't; with HalfAlpha, 129 is the lowest that passes. NoAlphaTest wins over HalfAlpha.
    if (changed & (NoAlphaTest | HalfAlpha))
        GXSetAlphaCompare(state & NoAlphaTest ? GXCompare::Always : GXCompare::Greater,
                          state & HalfAlpha ? AboveHalf : 0);
    if (changed & KeepAlpha) GXSetDstAlpha(!(state & KeepAlpha), BelowHalf);
    if (changed & (CullBack | CullFront))
        GXSetCullMode(state & CullBack ? GXCullMode::Back : state & CullFront ? GXCullMode::Front : GXCullMode::None);
    if (changed & (ColorWrite | AlphaWrite)) {
        GXSetColorUpdate(state & ColorWrite);
        GXSetAlphaUpdate(state & AlphaWrite);
    }
    drawState = state;
}

void GCRenderer_Z::StartDrawing(u16 state) {
    DrawState(state);
    blendOp = UnknownBlendOp; // makes the next material set its blending and culling again
}

void GCRenderer_Z::SetRenderBlendOp(u32 renderFlags) {
    using namespace RenderFlag;
    constexpr u32 Kinds = Blend | AlphaTest | Add | Subtract | AddByFrame;
    // TwoSided takes part in the comparison, so materials that blend alike but cull differently
    // still count as a change.
    const u32 wanted = renderFlags & (Kinds | TwoSided);
    if (wanted == blendOp) return;
    blendOp = wanted;

    switch (wanted & Kinds) {
    case Add:
    case Add | Blend: GXSetBlendMode(GXBlendMode::Blend, GXBlendFactor::SourceAlpha, GXBlendFactor::One); break;
    // The frame's own alpha is the weight here. Where the frame holds the usual 127, about half of
    // the new colour is added.
    case AddByFrame:
    case AddByFrame | Blend:
        GXSetBlendMode(GXBlendMode::Blend, GXBlendFactor::DestinationAlpha, GXBlendFactor::One);
        break;
    case Subtract:
    case Subtract | Blend: GXSetBlendMode(GXBlendMode::Subtract, GXBlendFactor::One, GXBlendFactor::One); break;
    case Blend:
    case Blend | AlphaTest:
        GXSetBlendMode(GXBlendMode::Blend, GXBlendFactor::SourceAlpha, GXBlendFactor::InverseSourceAlpha);
        break;
    // AlphaTest alone, no flag at all, and any combination not listed above replace the frame's
    // colour.
    default: GXSetBlendMode(GXBlendMode::None, GXBlendFactor::One, GXBlendFactor::Zero);
    }
    constexpr u16 Culling = DrawStateFlag::CullBack | DrawStateFlag::CullFront;
    // Going through DrawState keeps drawState in step with the hardware. From OpaqueState, 0x8F, a
    // two-sided material leads to 0x0F, and the next one-sided material back to 0x8F.
    DrawState(wanted & TwoSided ? drawState & ~Culling : drawState | DrawStateFlag::CullBack);
}

// ---- Render contexts

namespace {
using enum GXOperand;
using enum GXStageOp;

struct Shading {
    static constexpr u32 MaxStages = 3;
    GXStage stages[MaxStages];
    u32 nbStages;
    // Zero for contexts that read no texture. SetRenderContext adds one when the radiosity texture
    // is used.
    u32 nbCoordinates = 1;
    bool throughMatrix = false; ///< whether the material turns, scales and moves its texture
    bool radiosity = false;     ///< whether light painted into a second texture multiplies the result
};

constexpr bool Twice = true;
// Passes on the result of the stage before, so it belongs in a second or later stage.
constexpr GXFormula Keep = {Previous, Add, Zero};
// Register 0 holds the glow that SetMaterial writes. It is added to the colour only; the alpha
// stays that of the lit colour.
constexpr GXStage LightAndGlow = {{LitColor, Add, Register0}, {LitColor, Add, Zero}};
constexpr GXStage ByVertexColor = {{Previous, Multiply, VertexColor}, Keep};
// Doubling lets a texture brighten as well as darken: a colour of 0.8 times a texel of 0.5 stays
// 0.8. The alpha formulas don't double, or half-transparent texels would become opaque.
constexpr GXFormula ByTexture = {Previous, Multiply, Texture0, Twice};
constexpr GXFormula ByTextureAlpha = {Previous, Multiply, Texture0};
constexpr GXFormula TexturedColor = {VertexColor, Multiply, Texture0, Twice};
constexpr GXFormula TexturedAlpha = {VertexColor, Multiply, Texture0};
constexpr GXStage ByRadiosity = {{Previous, Multiply, Texture1}, Keep};

/// One row for each RenderContext from LitPatch to ShadowPass.
constexpr Shading Shadings[] = {
    {.stages = {LightAndGlow, ByVertexColor, {ByTexture, ByTextureAlpha}},
     .nbStages = 3,
     .throughMatrix = true,
     .radiosity = true},
    {.stages = {LightAndGlow, ByVertexColor, {ByTexture, Keep}},
     .nbStages = 3,
     .throughMatrix = true,
     .radiosity = true},
    {.stages = {LightAndGlow, {ByTexture, ByTextureAlpha}}, .nbStages = 2, .throughMatrix = true, .radiosity = true},
    {.stages = {LightAndGlow, {ByTexture, Keep}}, .nbStages = 2, .throughMatrix = true, .radiosity = true},
    {.stages = {{TexturedColor, TexturedAlpha}}, .nbStages = 1},
    {.stages = {{TexturedColor, {VertexColor, Add, Zero}}}, .nbStages = 1},
    {.stages = {{{Register1, Add, Zero}, {Register1, Add, Zero}}}, .nbStages = 1, .nbCoordinates = 0},
    {.stages = {{TexturedColor, TexturedAlpha}, {Keep, {Previous, Multiply, Register1}}},
     .nbStages = 2,
     .throughMatrix = true},
    {.stages = {{TexturedColor, {One, Add, Zero}},
                {{Previous, Subtract, Register1}, Keep},
                {{Previous, Multiply, Register2}, Keep}},
     .nbStages = 3},
    {.stages = {{{Register1, Add, Zero, Twice}, {Register1, Add, Zero}}}, .nbStages = 1, .nbCoordinates = 0},
    {.stages = {{{VertexColor, Add, Zero}, {Texture0, Add, Zero}}}, .nbStages = 1},
};
// Catches a context added without a row. It compares only the counts, so the rows must be kept in
// the order of the enum by hand.
static_assert(std::size(Shadings) == u32(RenderContext::Movie) - u32(RenderContext::LitPatch));

/// What one shadow volume adds to the frame's alpha.
constexpr u8 ShadowStep = 4;
} // namespace

/// Sets up the glow of everything that is brighter than the bloom material's colour. The material's opacity sets the
/// strength.
static void SetBloom() {
    const Material_Z* bloom = gData.SystemDatas->GetBloomMaterial().Get();
    if (!bloom) return;
    const Vec3f& threshold = bloom->GetDiffuse();
    // The Bloom stages subtract register 1, then multiply by register 2. With a threshold of 0.5
    // and opacity 1, a colour of 0.75 leaves 0.25, and a strength of 128 out of 255 makes that
    // about 0.125.
    const u8 strength = TruncToU8(128 * bloom->GetOpacity());
    GXSetTevColor(1, ToGXColor({threshold.x, threshold.y, threshold.z, 1}));
    GXSetTevColor(2, {strength, strength, strength, 255});
}

void GCRenderer_Z::SetRenderContext(RenderContext context) {
    if (context == RenderContext::Current) return;
    renderContext = context;
    // The mask is taken now, so lights added after this call have no effect on the channels until
    // the context is set again. Two omnis give (2 << 2) - 1 = 7, three lights with the directional
    // one.
    setChannels(lighting.Mask());
    if (context == RenderContext::Movie) { // the movie player sets its own stage
        setTextureCoordinates(1, false);
        return;
    }

    const Shading& shading = Shadings[u32(context) - u32(RenderContext::LitPatch)];
    const bool radiosity = shading.radiosity && lighting.radiosity;
    // Has room for the longest row and the radiosity stage: LitPatch with radiosity uses all four
    // stages and two coordinates.
    GXStage stages[Shading::MaxStages + 1];
    std::copy_n(shading.stages, shading.nbStages, stages);
    if (radiosity) stages[shading.nbStages] = ByRadiosity;
    setStages({stages, shading.nbStages + (radiosity ? 1 : 0)});
    setTextureCoordinates(shading.nbCoordinates + (radiosity ? 1 : 0), shading.throughMatrix);
    // VizQuery, Flare and Bloom read register 1 too, so the step is written each time this context
    // is set.
    if (context == RenderContext::ShadowVolume) GXSetTevColor(1, {ShadowStep, ShadowStep, ShadowStep, ShadowStep});
    if (context == RenderContext::Bloom) SetBloom();
}

// ---- Materials

void GCRenderer_Z::SetActiveMaterial(Material_Z* material) {
    if (!material) {
        SetBlankMaterial();
        return;
    }
    // Resets the colour and fading of the last lit object, which would otherwise tint this
    // material.
    lighting.object = {1, 1, 1, 1};
    SetMaterial(material, GXChannelID::Vertex);
}

void GCRenderer_Z::SetMaterial(Material_Z* material, GXChannelID channel) {
    const u32 flags = material->GetRdrFlag();
    // Only the texture and its matrix depend on the material alone. Colours, blending and fog are
    // set below on every call, because the object's colour or blendOp may have changed since.
    if (material != activeMaterial) {
        activeMaterial = material;
        const bool plain = gData.HasProgramFlag(ProgramFlag::NoTexture);
        activeTextures[0] = (plain ? gData.SystemDatas->GetWhiteTexture() : material->GetBitmap(0)).Get();
        SetTexture(activeTextures[0], flags & RenderFlag::ClampU ? GXTexWrapMode::Clamp : GXTexWrapMode::Repeat,
                   flags & RenderFlag::ClampV ? GXTexWrapMode::Clamp : GXTexWrapMode::Repeat, GXTexMapID::Map0);
        const Vec3f(&m)[3] = material->GetTMatrix();
        // The material's three vectors become columns. The fourth column is zero, so the third one
        // carries the movement.
        loadTextureMatrix({{{m[0].x, m[1].x, m[2].x, 0}, {m[0].y, m[1].y, m[2].y, 0}, {m[0].z, m[1].z, m[2].z, 0}}});
    }
    // A missing texture is replaced only for the channel Lit. In 2D drawing, which uses the channel Vertex, a material
    // without a picture shows whatever texture was bound last, such as a copy of the frame.
    if (!activeTextures[0] && channel == GXChannelID::Lit)
        gData.TextureMgr->LoadStandIn(material->MissesBitmap(), GXTexMapID::Map0);
    SetRenderBlendOp(flags);

    const Color& object = lighting.object;
    const Vec3f &diffuse = material->GetDiffuse(), &glow = material->GetEmissive();
    // With an object alpha of 0.5 and an opacity of 0.5, the product 0.25 is stored as 63.
    GXSetChanMatColor(channel, ToGXColor({object.r * diffuse.x, object.g * diffuse.y, object.b * diffuse.z,
                                          object.a * material->GetOpacity()}));
    GXSetTevColor(0, ToGXColor({object.r * glow.x, object.g * glow.y, object.b * glow.z, 1}));
    // Fog would mix its own colour into the pixel, and adding that to the frame would brighten the
    // distance.
    if (flags & RenderFlag::Add)
        DisableFog();
    else
        EnableFog();
}

void GCRenderer_Z::SetActiveTexture(Bitmap_Z* bitmap, s32 stage) {
    activeTextures[stage] = bitmap;
    SetTexture(bitmap, GXTexWrapMode::Repeat, GXTexWrapMode::Repeat, GXTexMapID::Map0);
}

void GCRenderer_Z::SetTexture(Bitmap_Z* bitmap, GXTexWrapMode s, GXTexWrapMode t, GXTexMapID map) {
    if (bitmap) gData.TextureMgr->LoadTexture(bitmap, s, t, map);
}

void GCRenderer_Z::FreeTexture(s16 slot) { gData.TextureMgr->RemoveTexture(slot); }

// ---- Matrices

/// Converts a matrix for the graphics processor, whose camera looks along -z. The engine's camera looks along +z.
static GXMatrix34 ToGXMatrix(const Mat4x4& matrix) {
    const auto& m = matrix.m;
    // The engine's row 3, the translation, becomes the fourth column. Negating the third row puts
    // a point 5 units ahead at z = -5.
    return {{{m[0][0], m[1][0], m[2][0], m[3][0]},
             {m[0][1], m[1][1], m[2][1], m[3][1]},
             {-m[0][2], -m[1][2], -m[2][2], -m[3][2]}}};
}

void GCRenderer_Z::SetLocal2Cam(const Mat4x4& local2Cam) {
    matrix.position = ToGXMatrix(local2Cam);
    // The inverse transpose keeps normals perpendicular to their surfaces when the matrix scales
    // unevenly.
    matrix.normal = inverseTranspose(matrix.position);
    matrix.slot = 0;
    // Counting up before use makes the first id 1, so it differs from the 0 of a matrix that was
    // never set.
    matrix.id = ++nbMatrices;
    loadPositionMatrix(matrix.position);
    loadNormalMatrix(matrix.normal);
    selectMatrix(matrix.slot);
}

void GCRenderer_Z::SetIdentity() {
    // Nothing is loaded here; the slot must already hold the identity. The new id still marks a
    // change of matrix.
    matrix.slot = IdentitySlot;
    matrix.id = ++nbMatrices;
    selectMatrix(matrix.slot);
}

// Only stores the matrix. Project calls this when the viewport has a camera; without one, the
// previous matrix stays.
void GCRenderer_Z::SetWorldToCam(const Mat4x4& newWorldToCam) { worldToCam = ToGXMatrix(newWorldToCam); }
