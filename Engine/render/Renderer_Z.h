/// The one renderer: everything that is drawn goes through `gData.MainRdr`. This class holds the viewports, the
/// settings, the statistics and the interface for drawing. Its subclass GCRenderer_Z does the drawing.
///
/// How a frame runs
///  1. `BeginRender` starts the frame: no material or texture is bound.
///  2. `Draw(dt)` draws each player's viewport, then the full screen. For each of them:
///     - The world's scene drawers prepare, the world draws its objects, and the scene drawers draw. Each object gives
///       the renderer its lights, materials and vertices.
///     - Most opaque things are drawn at once. What must be sorted (transparency, shadows, flares, strips built by the
///       game) is only recorded. `DrawTransparent` draws it when the scene is complete: group by group, and inside a
///       group from far to near. The frame's effects run between two groups.
///     - The manipulators draw over the scene. The 2D quads of a manipulator are drawn after everything else that it
///       draws.
///  3. `EndRender` delivers the frame and waits until the next one may start.
///
/// Conventions
///  - Camera space looks along +z. 2D positions are pixels of the 640 x 480 frame, y downwards.
///  - A 2D quad covers earlier ones, except opaque ones with a smaller `depth`.
///  - The colour that a texture is multiplied with counts double: 0.5 shows the texture as it is.
///  - Whatever is passed to a deferred draw must stay valid until its viewport is finished.
///
/// Where things are
///   Viewport_Z           camera, projection, and what a viewport draws in which order
///   DrawInfo_Z           the draw context: passed to everything that draws
///   RendererOverlay_Z    frame rate, memory and the command console's messages over the frame
///   GCRenderer_Z         the subclass that draws, in Engine/gc/render; its header lists its sources
#pragma once

#include "DynArray_Z.h"
#include "Flags_Z.h"
#include "Math_Z.h"
#include "PrimitiveBuffers_Z.h"
#include "RendererOverlay_Z.h"
#include "Viewport_Z.h"

class Bitmap_Z;
class LightData_Z;
class Material_Z;
struct DrawInfo_Z;
using Bitmap_ZHdl = Handle_Z<Bitmap_Z>;

/// A vertex built by code, in camera space.
struct Vertex3D {
    Vec3f position;
    f32 fog; ///< how much fog covers the vertex, from 0 to 1
    Color color;
    Vec2f uv;
};

/// The aspect ratio of the screen. ScreenAsWindow: that of the program's window, even when it changes.
enum ScreenType : s32 { Screen4x3 = 0, Screen16x9 = 1, ScreenAsWindow = 2 };

class Renderer_Z : public HeapObject_Z {
public:
    static constexpr s32 NbViewports = 7; ///< 0 to 3: the players'; 4 and 5: never drawn; 6: FullScreen
    static constexpr s32 FullScreen = 6;
    static constexpr f32 DefaultNear = 0.05f; ///< a camera with a smaller near clip distance draws with this one

    Renderer_Z();
    virtual ~Renderer_Z();
    virtual bool Init(s32 width, s32 height);
    virtual void Shut();

    // ---- The frame
    virtual void BeginRender();
    virtual void Draw(f32 dt);
    virtual void EndRender(f32 dt);
    // These wait for the screen's refresh and for the end of the drawing, in a renderer that draws one frame while the
    // program computes the next. GCRenderer_Z needs neither, as its EndRender waits.
    virtual void WaitForRetrace(f32 dt) {}
    virtual void WaitEndFrame() {}
    /// Draws one viewport.
    virtual void Draw(s32 viewport, f32 dt);
    /// Draws the deferred draws that were recorded since the last call.
    virtual void DrawTransparent(DrawInfo_Z& info) {}
    /// Chooses the view matrix. With `scene`, it turns and moves with the camera; otherwise it only turns, as for the
    /// sky. GCRenderer_Z doesn't need this.
    virtual void SetViewMatrix(bool scene) {}

    // ---- Viewports
    void SetSize(s32 width, s32 height);
    void GetSize(s32& w, s32& h) const { w = width, h = height; }
    /// Lays out 1 to 4 players' viewports; other numbers change nothing.
    virtual void InitViewport(u32 split);
    Viewport_Z& GetViewport(s32 index) { return viewports[index]; }
    /// How many players' viewports are drawn.
    s32 GetNbViewport() const { return nbViewports; }
    void SetWorldToVp(s32 viewport, const World_ZHdl& world) { viewports[viewport].SetWorld(world); }
    virtual void SetActiveViewport(s32 index);
    virtual void FlushActiveViewport() {}
    Viewport_Z& GetActiveViewport() { return viewports[activeViewport]; }
    /// The projection of the active viewport. Viewport_Z.h tells how to use these values.
    void GetRendererParams(f32& horizontalSize, f32& verticalSize, f32& unused, f32& horizontalCenter,
                           f32& verticalCenter) const;
    static void SwitchScreen(ScreenType type);
    static f32 GetScreenRatio() { return ScreenRatio; }
    /// Whether the screen's aspect ratio is nearer to 16:9 than to 4:3.
    static bool IsWide();
    static inline constinit f32 ScreenRatio = 0;           ///< width / height of the screen; 0 until Init
    static inline constinit bool FollowsWindow = false;    ///< ScreenRatio follows the window's shape
    static inline constinit f32 CurrentNear = DefaultNear; ///< near clip distance of the viewport being drawn
    f32 GetFreq() const;

    // ---- Materials
    /// Null binds the blank material.
    virtual void SetActiveMaterial(Material_Z* material) { activeMaterial = material; }
    Material_Z* GetActiveMaterial() const { return activeMaterial; }
    void SetBlankMaterial();
    virtual void SetActiveTexture(Bitmap_Z* bitmap, s32 stage) {}
    /// Frees the texture in that slot: its bitmap is being deleted or has changed.
    virtual void FreeTexture(s16 slot) {}

    // ---- Drawing in camera space. Strips are sorted into the scene; a strip of n triangles has n + 2 vertices.
    virtual void DrawStrip(const Vertex3D* vertices, u32 triangles) {}
    virtual void DrawStripAfterScene(const Vertex3D* vertices, u32 triangles) {}
    /// Debug text at a point.
    virtual void DrawString(const Vec3f& point, const char* text, const Color& color = COLOR_WHITE) {}
    /// Multiplies the vertex's colour by the light that falls on it. DrawStrip draws vertices without lighting them.
    void ApplyDirectionalOnVertex(Vertex3D& vertex, const Vec3f& normal, const LightData_Z& light) const;
    /// Sets the vertex's `fog`. GCRenderer_Z ignores that value. `plane`: the answer of HFog_Z::GetFogVec.
    void ApplyFogOnVertex(Vertex3D& vertex, const Vec4f& plane) const;

    // ---- Drawing on the screen
    /// A wide screen stretches the frame's pixels. This makes 2D drawings narrower, so that they keep their
    /// proportions: it multiplies widths by `width`, and moves everything towards the x position `column`.
    struct Narrowing {
        f32 column = 0, width = 1;
        f32 Apply(f32 x) const { return width == 1 ? x : column + (x - column) * width; }
    };
    static Narrowing KeepShapesAbout(f32 column);
    Narrowing narrowing; ///< for Draw2DQuad
    virtual void DrawQuad(const Vec2f& min, const Vec2f& max, const Color& color, f32 depth) {}
    virtual void DrawShadedQuad(const Vec2f& min, const Vec2f& max, const Color& top, const Color& bottom, f32 depth) {}
    /// Draws with the active material. uv0 belongs to the upper left corner.
    virtual void DrawQuad(const Vec2f& min, const Vec2f& max, const Vec2f& uv0, const Vec2f& uv1, const Vec3f& color,
                          f32 depth) {}
    /// Like DrawQuad, but positions are relative to the active viewport's top left corner.
    virtual void Draw2DQuad(const Vec2f& min, const Vec2f& max, const Vec2f& uv0, const Vec2f& uv1, const Color& top,
                            const Color& bottom, f32 depth) {}
    /// Like the other Draw2DQuad, but with any four corners, in the order of a triangle strip.
    virtual void Draw2DQuad(const Vec2f (&corners)[4], const Vec3f (&colors)[4], const Vec2f (&uv)[4], f32 depth,
                            f32 alpha) {}
    virtual void DrawLine(const Vec2f& from, const Vec2f& to, const Color& color, f32 depth) {}
    /// Debug text; each character is 8 pixels wide and high. '\n' and '~' start a new line.
    virtual void DrawString(const Vec2f& position, const char* text, const Color& color, f32 depth, f32 scale) {}
    /// Where a point of a map is on the screen. The map is scaled, and turned around `origin` by the angle whose cosine
    /// and sine are in `rotation`; `origin` itself lands at `offset`.
    static void GetScreen2DPt(Vec2f& out, const Vec2f& p, const Vec2f& origin, const Vec2f& offset,
                              const Vec2f& rotation, f32 scale);

    // ---- Things that GCRenderer_Z can't do. The program calls these functions nevertheless.
    virtual void SetGammaRamp(f32 low, f32 high, f32 gamma) {}
    virtual void SetBrightness(f32 brightness) {}
    virtual void SetContrast(f32 contrast) {}
    virtual void SetGamma(f32 gamma) {}
    virtual void MoveScreenOrigin(s32 x, s32 y) {}
    virtual void MakeScreenShot(const char* name) {}
    virtual void DrawImage(const Bitmap_ZHdl& image) {}
    virtual void DrawFace(const Vertex3D& a, const Vertex3D& b, const Vertex3D& c) {}
    void MakeAVI();
    void CloseAVI() { DisableEffectFlag(EffectFlag::Recording); }

    // ---- Buffers for vertices and indices built by code; null when the heap is full. This program uses only vertices.
    VertexBuffer_Z* CreateVertexBuffer(s32 size);
    IndexBuffer_Z* CreateIndexBuffer(s32 count);
    void DeleteVertexBuffer(VertexBuffer_Z* buffer);
    void DeleteIndexBuffer(IndexBuffer_Z* buffer);

    // ---- Memory
    /// Makes the renderer forget the objects that it has drawn, because they may be deleted next. GCRenderer_Z doesn't
    /// need this.
    virtual void CleanAllDatas() {}
    virtual void MarkHandles() {}
    virtual void Minimize() {}

    // ---- Effects (EffectFlag)
    void EnableEffectFlag(u32 bits) { effectFlags |= bits; }
    void DisableEffectFlag(u32 bits) { effectFlags &= ~bits; }
    u32 IsEffectFlag(u32 bits) const { return effectFlags & bits; }
    // GCRenderer_Z has neither a colour filter nor a depth of field: these two values are only stored.
    void SetColorFilter(const Color& color) { colorFilter = color; }
    void SetDOF_Depth(f32 depth) { depthOfField = depth; }
    /// Factors for the directional and the ambient light in ApplyDirectionalOnVertex.
    void SetLightFactor(f32 directional, f32 ambient) { lightFactor = {directional, ambient}; }
    void GetLightFactor(f32& directional, f32& ambient) const;
    void SetCurrentFogColor(const Vec3f& color) { fogColor = color; }
    const Vec3f& GetCurrentFogColor() const { return fogColor; }

    /// Sets the colours of the light in the special vision (EffectFlag::SpecialVision), which the game turns on when
    /// the hero sniffs. The first two are for ApplyDirectionalOnVertex, the others for nodes with
    /// NodeFlag::Highlighted.
    void SetSpecialVisionColor(const Vec3f& ambient, const Vec3f& diffuse, const Vec3f& highlightedAmbient,
                               const Vec3f& highlightedDiffuse);
    /// Replaces the light if the node is highlighted; otherwise leaves it as it is.
    void GetSpecialVisionColor(Vec3f& ambient, Vec3f& diffuse, const Node_Z* node) const;

    // ---- Settings
    f32 GetParticlesFadeDist() const { return ParticlesFadeDist; }
    void SetLodPatchMax(s32 level) { LodPatchMax = level; }
    s32 GetLodPatchMax() const { return LodPatchMax; }

    /// Set by commands and the popup menu; GCRenderer_Z draws the same with any of these values.
    struct Quality {
        u32 lightingType = 0; ///< 0 to 4
        u32 lodTexture = 0;
        u32 textureFiltering = 0; ///< 0 to 3
        u32 maxAnisotropy = 1;
    };
    Quality quality;

protected:
    static constexpr s32 NbTextureStages = 11;

    /// Draws information for developers over the full screen.
    void DrawOverlay(DrawInfo_Z& info);

    Viewport_Z viewports[NbViewports];
    bool isDividedWide = false; ///< whether two viewports are placed side by side, not one above the other
    s32 nbViewports = 0;
    s32 activeViewport = 0;
    s32 width = 100, height = 100;
    Material_Z* activeMaterial = nullptr;
    Bitmap_Z* activeTextures[NbTextureStages] = {}; ///< 0: the material's; 1: the radiosity
    u32 effectFlags = EffectFlag::Bloom | EffectFlag::VSync | EffectFlag::ImagesOff;
    RendererOverlay_Z overlay;

private:
    // Factors for the distances that objects store.
    static constexpr f32 LodDist = 10;     ///< for the distances at which levels of detail change
    static constexpr f32 LodFadeDist = 10; ///< for the distances at which meshes and figures fade away
    static constexpr f32 ParticlesFadeDist = 20;

    // The first three are only stored: GCRenderer_Z draws the same with any value.
    s32 LodPatchMax = 8;
    f32 depthOfField = 34;
    Color colorFilter = {0.5f, 0.5f, 0.5f, 1};
    Vec2f lightFactor = VEC2F_ONE;
    Vec3f fogColor = VEC3F_NULL;
    Vec3f visionAmbient = {0, 8 / 255.0f, 40 / 255.0f}, visionDiffuse = VEC3F_NULL;
    Vec3f highlightedAmbient = {1, 1, 0}, highlightedDiffuse = {1, 1, 0};
    DynArray_Z<VertexBuffer_Z*, 8> vertexBuffers;
    DynArray_Z<IndexBuffer_Z*, 8> indexBuffers;
};

/// Commands for viewports, quality and recording.
void RegisterRendererCommands();
