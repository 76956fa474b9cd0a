/// The state that a draw depends on, in groups. A deferred draw keeps a copy of each, so they are plain values.
#pragma once

#include "Flags_Z.h"
#include "Math_Z.h"
#include "Numbers_Z.h"
#include "graphics.h"

class Bitmap_Z;
class HFogData_Z;

inline GXColor ToGXColor(const Color& c) {
    return {TruncToU8(c.r * 255), TruncToU8(c.g * 255), TruncToU8(c.b * 255), TruncToU8(c.a * 255)};
}

/// Texture coordinates with 10 fraction bits.
struct PackedCoordinates {
    s16 s, t;
};
inline PackedCoordinates PackCoordinates(const Vec2f& pair) {
    return {TruncToS16(pair.x * 1024), TruncToS16(pair.y * 1024)};
}

/// Objects with less alpha aren't drawn.
inline constexpr f32 MinDrawnAlpha = 0.01f;

/// Bits of GCRenderer_Z::DrawState.
namespace DrawStateFlag {
enum : u16 {
    DepthTest = 0x1,
    DepthWrite = 0x2,
    ColorWrite = 0x4,
    AlphaWrite = 0x8,
    NoAlphaTest = 0x20, ///< otherwise, pixels with alpha 0 are left out
    HalfAlpha = 0x40,   ///< the test leaves out pixels up to alpha 128
    CullBack = 0x80,    ///< wins over CullFront
    CullFront = 0x100,
    KeepAlpha = 0x800, ///< the frame stores the pixel's own alpha; otherwise 127
};
}
/// The state that most things are drawn with.
inline constexpr u16 OpaqueState = DrawStateFlag::DepthTest | DrawStateFlag::DepthWrite | DrawStateFlag::ColorWrite |
                                   DrawStateFlag::AlphaWrite | DrawStateFlag::CullBack;
constexpr u16 OpaqueStateOf(u32 renderFlags) {
    return renderFlags & RenderFlag::TwoSided ? u16(OpaqueState & ~DrawStateFlag::CullBack) : OpaqueState;
}
/// Draws both sides, even where something nearer has been drawn.
inline constexpr u16 OverAllState = DrawStateFlag::ColorWrite | DrawStateFlag::AlphaWrite;
/// Draws both sides, and hides nothing that comes later.
inline constexpr u16 TransparentState = OverAllState | DrawStateFlag::DepthTest;

constexpr u16 ColorWrites(u32 renderFlags) {
    const bool depthOnly = (renderFlags & RenderFlag::CodeMask) == MaterialCode::DepthOnly;
    return depthOnly ? 0 : DrawStateFlag::ColorWrite | DrawStateFlag::AlphaWrite;
}

/// How a pixel gets its colour; the formulas are in GCRenderer_States.cpp.
/// In these names, "Lit" means coloured by the lights and the material's emissive colour. "Solid" means that the
/// texture's alpha doesn't count.
enum class RenderContext : u8 {
    Current, ///< for PushADraw: the context that is set at the time of the call
    LitPatch,
    LitPatchSolid,
    LitMesh,
    LitMeshSolid,
    Textured, ///< texture and vertex colour: for 2D, particles, and vertices built by code
    TexturedSolid,
    VizQuery, ///< a single colour: for visibility queries, which only count pixels
    Flare,    ///< like Textured, but faded by the result of a visibility query
    Bloom,
    ShadowVolume, ///< for the faces of shadow volumes: adds a constant to the frame's alpha, or subtracts it
    ShadowPass,
    Movie,
};

/// The light on one object.
struct Lighting_Z {
    static constexpr s32 MaxOmnis = 3;

    GXLightObj directional;
    GXColor ambient;
    Color object = {1, 1, 1, 1}; ///< multiplies the material; its alpha fades the object
    GXLightObj omnis[MaxOmnis];  ///< point and spot lights
    s32 omniCount = 0;
    Bitmap_Z* radiosity = nullptr; ///< light painted into a texture

    /// A bit for each light in use. Slot 0 is the directional light, the omnis follow.
    u32 Mask() const { return (2u << omniCount) - 1; }
};

/// The fog of a viewport, set by the first draw that has fog.
struct Fog_Z {
    const HFogData_Z* source = nullptr; ///< null: no fog yet
    bool on = false;
    f32 start = 0, end = 0; ///< the distance at which the fog begins, and the one from which it hides everything
    GXColor color;
};

/// The matrices that take an object to camera space, in the graphics processor's form.
struct ObjectMatrix_Z {
    GXMatrix34 position = IdentityMatrix34;
    GXMatrix34 normal = IdentityMatrix34;
    u32 slot = 0; ///< the graphics processor's matrix slot; with IdentitySlot, `position` and `normal` aren't used
    u32 id = 0;   ///< new for each matrix that is set; equal ids need no reload
};
