/// Draws with the console's graphics library (graphics.h) and shows each frame on the video output. Renderer_Z.h tells
/// how a frame runs; everything in Engine/gc that draws calls this class.
///
/// Drawing an object
///     renderer.SetLocal2Cam(info.localToCamera);
///     bool fading = renderer.SetLights(info, color);
///     streams.SetVtxDesc(), streams.SetStream();
///     renderer.SetRenderContext(RenderContext::LitMesh);
///     renderer.SetMaterial(material, GXChannelID::Lit);
///     list.Call();                                                   // at once, or:
///     renderer.PushDo(DrawGroup::Transparent), renderer.PushDs(state), renderer.PushOrder(depth);
///     renderer.PushADraw(&streams, &list);                           // later, with the state that is set now
///
/// Sources
///   GCRenderer_Z.cpp         start, end, frame, viewports
///   GCRenderer_States.cpp    draw state, blending, render contexts, materials, matrices
///   GCRenderer_Lights.cpp    lights and fog
///   GCRenderer_Draws.cpp     deferred draws
///   GCRenderer_Effects.cpp   frame copies, effects, visibility queries
///   GCRenderer_2D.cpp        quads, lines and text on the screen
///   Draw2D_Z, Draw3D_Z, FontString_Z, FrameBlocks_Z, DisplayList_Z   what these work with
#pragma once

#include "DeferredDraw_Z.h"
#include "DisplayList_Z.h"
#include "Draw2D_Z.h"
#include "Draw3D_Z.h"
#include "FontString_Z.h"
#include "FrameBlocks_Z.h"
#include "Renderer_Z.h"
#include "StreamList_Z.h"

struct OmniStruct_Z;

class GCRenderer_Z final : public Renderer_Z {
public:
    using Renderer_Z::Draw;

    // ---- Frame
    bool Init(s32 width, s32 height) override;
    void Shut() override;
    void BeginRender() override;
    /// Prepares the graphics processor for the viewport, then draws it.
    void Draw(s32 viewport, f32 dt) override;
    /// Delivers the frame and waits until the next one may start.
    void EndRender(f32 dt) override;
    void FlushActiveViewport() override { draw2D.End(*this); }
    void MarkHandles() override { fontString.MarkHandles(); }
    void Minimize() override;
    /// Resets the depth in the rectangle, so that nothing there hides what is drawn next. The colours stay.
    void ClearZBuffer(s32 x, s32 y, s32 w, s32 h);
    /// Directs all drawing into a window over the active viewport, in front of everything that was drawn there before.
    void EnterWindow(const Viewport_Z& window);
    /// Restores the active viewport's projection and rectangle.
    void RestoreViewport();
    void SetPerspective() { GXSetProjection(perspective); }
    /// Sets the projection for positions in pixels of the frame; z runs from -near to -far.
    void SetOrthographic() { GXSetProjection(orthographic); }

    // ---- States and materials. Setting the same state again costs next to nothing.
    void DrawState(u16 state); ///< DrawStateFlag
    /// Sets the draw state for draws that aren't deferred. This may change the culling. So the next material sets
    /// blending and culling again, even if its render flags are the same as before.
    void StartDrawing(u16 state = OpaqueState);
    /// Sets the blending that a material's render flags ask for. When it changes, the culling is set, too.
    void SetRenderBlendOp(u32 renderFlags);
    u32 GetRenderBlendOp() const { return blendOp; }
    void SetRenderContext(RenderContext context);
    /// Sets the material's texture, colours, blending and fog.
    void SetMaterial(Material_Z* material, GXChannelID channel);
    void SetActiveMaterial(Material_Z* material) override;
    /// Makes the next SetMaterial bind the material's texture, even if the material hasn't changed.
    void ForgetMaterial() { activeMaterial = nullptr; }
    void SetActiveTexture(Bitmap_Z* bitmap, s32 stage) override;
    void SetTexture(Bitmap_Z* bitmap, GXTexWrapMode s, GXTexWrapMode t, GXTexMapID map);
    void FreeTexture(s16 slot) override;
    void SetLocal2Cam(const Mat4x4& matrix);
    /// Selects the identity matrix, for vertices that are already in the graphics processor's camera space, where -z is
    /// ahead.
    void SetIdentity();
    void SetWorldToCam(const Mat4x4& matrix);

    // ---- Lights and fog
    /// Sets all lights on the object being drawn, and its fog. True when it is fading: draw it as transparent.
    bool SetLights(const DrawInfo_Z& info, const Color& color);
    bool SetLight(const DrawInfo_Z& info, const Color& color);
    void SetOmnis(const DrawInfo_Z& info);
    void NoOmnis() { lighting.omniCount = 0; }
    void SetRadiosity(const Node_Z* node);
    void SetFog(const DrawInfo_Z& info);
    void EnableFog();
    void DisableFog();
    /// Forgets the viewport's fog, and the point and spot lights.
    void NoFog();
    // Set the lights or the fog that a deferred draw was recorded with.
    void RestoreLighting(const Lighting_Z& kept);
    void RestoreFog(const Fog_Z& kept);

    // ---- Deferred draws. PushDo, PushDs and PushOrder set group, state and depth for the draws that follow.
    void PushDo(u8 order) { pushOrder = order; } ///< DrawGroup
    void PushDs(u16 state) { pushState = state; }
    void PushOrder(f32 depth) { pushDepth = depth; }
    /// Defers a draw. Answers its index, for links; -1 when the viewport has deferred too many, or the heap is full.
    s32 PushADraw(StreamList_Z* streams, BaseDisplayList_Z* list, RenderContext context = RenderContext::Current);
    /// Defers a draw that will be done right after `previous`, or skipped together with it. With -1, it begins a chain.
    s32 PushLinkedDraw(s32 previous, StreamList_Z* streams, BaseDisplayList_Z* list);
    void DrawTransparent(DrawInfo_Z& info) override;
    void DrawStrip(const Vertex3D* vertices, u32 triangles) override {
        draw3D.DrawStrip(*this, vertices, triangles, DrawGroup::Opaque);
    }
    void DrawStripAfterScene(const Vertex3D* vertices, u32 triangles) override {
        draw3D.DrawStrip(*this, vertices, triangles, DrawGroup::AfterScene);
    }
    s16 AllocBlock(s32 size) { return frameBlocks.AllocBlock(size); }
    void FreeBlock(s16 handle) { frameBlocks.FreeBlock(handle); }
    void* GetBlockPtr(s16 handle) { return frameBlocks.GetBlockPtr(handle); }

    // ---- Frame effects
    /// Copies the viewport into a texture, at half its size if `halfSize` is set, and binds the texture.
    void RetreiveFrameBuffer(const DrawInfo_Z& info, bool halfSize);
    /// Draws a textured quad at once. `uv0`, `uv1`: the texture coordinates of its corners, in texels; `size`: the
    /// texture's size in texels.
    void ImmediatQuad(const Vec2f& uv0, const Vec2f& uv1, const Vec2f& p0, const Vec2f& p1, const Vec2f& size,
                      const Color& color, f32 z);
    /// Defers a query: how much of a small square around a point in camera space can be seen? Draws linked to the query
    /// are skipped if nothing of the square can be seen. -1 when the viewport has too many queries or draws, or the
    /// heap is full.
    s32 PushVizQuery(const DrawInfo_Z& info, const Vec3f& point);

    // ---- On the screen
    using Renderer_Z::DrawLine;
    void DrawQuad(const Vec2f& min, const Vec2f& max, const Color& color, f32 depth) override;
    void DrawShadedQuad(const Vec2f& min, const Vec2f& max, const Color& top, const Color& bottom, f32 depth) override;
    void DrawQuad(const Vec2f& min, const Vec2f& max, const Vec2f& uv0, const Vec2f& uv1, const Vec3f& color,
                  f32 depth) override;
    void Draw2DQuad(const Vec2f& min, const Vec2f& max, const Vec2f& uv0, const Vec2f& uv1, const Color& top,
                    const Color& bottom, f32 depth) override;
    void Draw2DQuad(const Vec2f (&corners)[4], const Vec3f (&colors)[4], const Vec2f (&uv)[4], f32 depth,
                    f32 alpha) override;
    void DrawLine(const Vec2f& from, const Vec2f& to, const Color& color, f32 depth) override;
    void DrawString(const Vec2f& position, const char* text, const Color& color, f32 depth, f32 scale) override;
    void DrawString(const Vec3f& point, const char* text, const Color& color) override;

private:
    static constexpr s32 MaxVizQueries = 32;

    void InitRenderStates();
    void ChoosePace(u32 retraces);
    /// Sets the projection, rectangle and depth of a viewport.
    void PrepareViewport(s32 index);
    void Project(const Viewport_Z& viewport);

    // Deferred draws
    bool IsGroupDrawn(const DrawInfo_Z& info, u8 order) const;
    void ForgetDeferredDraws();
    /// Draws the deferred draws, sorted, and the frame's effects between their groups.
    void ReplayDeferredDraws(const DrawInfo_Z& info);
    /// Moves on to the group `order`, and runs the effects that come before it.
    void DrawOrder(const DrawInfo_Z& info, u8 order);
    bool DrawExtPrimitive(const ExtPrimitiveInfo_Z& draw);
    bool RunVizQuery(const ExtPrimitiveInfo_Z& draw);
    // Frame effects
    void ShadowPass(const DrawInfo_Z& info);
    void SceneEffects(const DrawInfo_Z& info);
    void SpecialWarpZone(const DrawInfo_Z& info);
    void RadialMBlur(const DrawInfo_Z& info);
    void DrawMagnified(const DrawInfo_Z& info, const Material_Z& look, s32 steps, f32 wobble);

    /// Stand-ins for the console's two frame buffers: one frame is shown while the other is drawn. The video output
    /// keeps the pixels itself, and uses the addresses of these bytes only to tell the two frames apart.
    u8 frameBuffers[2] = {};
    u8* CurrentBuffer() { return &frameBuffers[frameCount % 2]; }
    u32 frameCount = 0;
    u32 retraceAtBegin = 0;
    static constexpr u32 HalfAMinute = 900; ///< in frames of two retraces
    struct {
        u32 frames = 0, late = 0; ///< of the current sample
        u32 slowFrames = 0;       ///< how many more frames last two retraces because the graphics card is slow
        /// The same for the next time. Doubles each time, and shrinks while the card is fast enough.
        u32 nextSlowFrames = HalfAMinute;
    } pace;
    bool blanked = true;

    GXMatrix44 perspective = {};
    GXMatrix44 orthographic = {};
    GXMatrix34 worldToCam = IdentityMatrix34;
    ObjectMatrix_Z matrix;
    u32 nbMatrices = 0;

    u16 drawState = 0;
    static constexpr u32 UnknownBlendOp = 0xFFFFFFFF;
    u32 blendOp = UnknownBlendOp;
    RenderContext renderContext = RenderContext::Current;
    Lighting_Z lighting;
    Fog_Z fog;

    u8 pushOrder = DrawGroup::First;
    u16 pushState = OpaqueState;
    f32 pushDepth = 0;
    u8 drawnOrder = DrawGroup::First; ///< the group that was started last
    DynArray_Z<ExtPrimitiveInfo_Z, 256> deferredDraws;
    bool saidTooMuch = false;                ///< whether the log has said that too many draws were deferred
    s32 nbShadowVolumes = 0;                 ///< how many deferred draws are for shadow volumes
    GXTexObj frameTexture, halfFrameTexture; ///< copies of the frame
    DisplayList_Z vizQueries[MaxVizQueries];
    s32 nbVizQueries = 0;

    Draw2D_Z draw2D;
    Draw3D_Z draw3D;
    FontString_Z fontString;
    FrameBlocks_Z frameBlocks;
};

/// `gData.MainRdr` as the console's renderer.
GCRenderer_Z& GetGCRenderer();
