/// The one renderer: everything that is drawn goes through `gData.MainRdr`. This class holds what every machine needs
/// (viewports, settings, statistics, immediate drawing as an interface); GCRenderer_Z draws on the console.
///
/// How a frame runs
///  1. `BeginRender`: nothing is bound, lists of the last frame are empty.
///  2. `Draw(dt)`: each player's viewport, then the full screen, one after the other:
///     - the world's scene drawers prepare, the world draws its objects (each calls back with lights, materials and
///       vertices), the scene drawers draw;
///     - opaque things appear at once. What must be sorted (transparency, shadows, flares, strips built by the game) is
///       recorded, and drawn by `DrawTransparent` when the scene is complete: by draw order, then far before near. The
///       frame's effects run between two draw orders;
///     - manipulators draw over the picture; 2D quads are gathered and drawn last.
///  3. `EndRender`: the frame is delivered and waited for.
///
/// Conventions
///  - Camera space looks along +z. 2D positions are pixels of the 640 x 480 frame, y downwards; `depth` orders them,
///    near before far.
///  - Textured drawing doubles its colours: 0.5 shows a texture as it is.
///  - What is handed to a deferred draw stays valid until its viewport is finished.
///
/// Where things are
///   Viewport_Z           camera, projection and order of a viewport's draw
///   DrawInfo_Z           what goes down with every draw
///   RendererOverlay_Z    frame rate, memory and console messages over the picture
///   gc/GCRenderer_Z      the console's renderer; its header lists its sources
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
    f32 fog; ///< 1: nothing of it
    Color color;
    Vec2f uv;
};

/// The shape of the television. AsWindow: that of whatever shows the picture, also when it changes.
enum ScreenType : s32 { Screen4x3 = 0, Screen16x9 = 1, ScreenAsWindow = 2 };

class Renderer_Z : public HeapObject_Z {
public:
    static constexpr s32 NbViewports = 7; ///< 0 to 3 the players'; 4 and 5 are never drawn
    static constexpr s32 FullScreen = 6;
    static constexpr f32 DefaultNear = 0.05f; ///< no projection starts nearer

    Renderer_Z();
    virtual ~Renderer_Z();
    virtual bool Init(s32 width, s32 height);
    virtual void Shut();

    // ---- The frame
    virtual void BeginRender();
    virtual void Draw(f32 dt);
    virtual void EndRender(f32 dt);
    // Places to wait for a machine that draws while the next frame is computed; the console's EndRender has waited.
    virtual void WaitForRetrace(f32 dt) {}
    virtual void WaitEndFrame() {}
    /// Draws one viewport.
    virtual void Draw(s32 viewport, f32 dt);
    /// Draws what was deferred so far.
    virtual void DrawTransparent(DrawInfo_Z& info) {}
    /// The sky (false) turns with the camera but doesn't move with it; the scene (true) does both.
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
    /// How the active viewport projects, for whoever draws without it: Viewport_Z tells how they are used.
    void GetRendererParams(f32& horizontalSize, f32& verticalSize, f32& unused, f32& horizontalCenter,
                           f32& verticalCenter) const;
    static void SwitchScreen(ScreenType type);
    static f32 GetScreenRatio() { return ScreenRatio; }
    /// The picture is nearer to 16:9 than to 4:3.
    static bool IsWide();
    static inline constinit f32 ScreenRatio = 0;           ///< width / height of the television; 0 until Init
    static inline constinit bool FollowsWindow = false;    ///< the ratio is the window's
    static inline constinit f32 CurrentNear = DefaultNear; ///< of the viewport being drawn
    f32 GetFreq() const;

    // ---- Materials
    /// Null binds the blank material.
    virtual void SetActiveMaterial(Material_Z* material) { activeMaterial = material; }
    Material_Z* GetActiveMaterial() const { return activeMaterial; }
    void SetBlankMaterial();
    virtual void SetActiveTexture(Bitmap_Z* bitmap, s32 stage) {}
    /// The bitmap of that texture slot goes or has changed.
    virtual void FreeTexture(s16 slot) {}

    // ---- Drawing in camera space: sorted into the scene. A strip of n triangles has n + 2 vertices.
    virtual void DrawStrip(const Vertex3D* vertices, u32 triangles) {}
    virtual void DrawStripAfterScene(const Vertex3D* vertices, u32 triangles) {}
    /// Debug text at a point.
    virtual void DrawString(const Vec3f& point, const char* text, const Color& color = COLOR_WHITE) {}
    /// Lights a vertex, or fogs it by a plane of HFog_Z::GetFogVec, where no graphics processor does.
    void ApplyDirectionalOnVertex(Vertex3D& vertex, const Vec3f& normal, const LightData_Z& light) const;
    void ApplyFogOnVertex(Vertex3D& vertex, const Vec4f& plane) const;

    // ---- Drawing on the screen
    /// A wide screen stretches its pixels. What is drawn keeps its shape by being narrowed to this width, about a
    /// column of the active viewport.
    struct Narrowing {
        f32 column = 0, width = 1;
        f32 Of(f32 x) const { return width == 1 ? x : column + (x - column) * width; }
    };
    static Narrowing KeepShapesAbout(f32 column);
    Narrowing narrowing; ///< for Draw2DQuad
    virtual void DrawQuad(const Vec2f& min, const Vec2f& max, const Color& color, f32 depth) {}
    virtual void DrawShadedQuad(const Vec2f& min, const Vec2f& max, const Color& top, const Color& bottom, f32 depth) {}
    /// With the active material. uv0 belongs to the upper left corner.
    virtual void DrawQuad(const Vec2f& min, const Vec2f& max, const Vec2f& uv0, const Vec2f& uv1, const Vec3f& color,
                          f32 depth) {}
    /// The same from the active viewport's corner on.
    virtual void Draw2DQuad(const Vec2f& min, const Vec2f& max, const Vec2f& uv0, const Vec2f& uv1, const Color& top,
                            const Color& bottom, f32 depth) {}
    /// Four corners in the order of a strip.
    virtual void Draw2DQuad(const Vec2f (&corners)[4], const Vec3f (&colors)[4], const Vec2f (&uv)[4], f32 depth,
                            f32 alpha) {}
    virtual void DrawLine(const Vec2f& from, const Vec2f& to, const Color& color, f32 depth) {}
    /// Debug text, 8 pixels wide and high; '\n' and '~' start a new line.
    virtual void DrawString(const Vec2f& position, const char* text, const Color& color, f32 depth, f32 scale) {}
    /// Where a point of a map lies on the screen: turned by (sine, cosine) about the origin, scaled and moved.
    static void GetScreen2DPt(Vec2f& out, const Vec2f& p, const Vec2f& origin, const Vec2f& offset,
                              const Vec2f& rotation, f32 scale);

    // ---- What the console can't do: callers ask all the same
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

    // ---- Buffers for vertices and indices built by code; null when the heap is full. Only vertices are used here.
    VertexBuffer_Z* CreateVertexBuffer(s32 size);
    IndexBuffer_Z* CreateIndexBuffer(s32 count);
    void DeleteVertexBuffer(VertexBuffer_Z* buffer);
    void DeleteIndexBuffer(IndexBuffer_Z* buffer);

    // ---- Memory
    /// Before the first deletion of a collection.
    virtual void CleanAllDatas() {}
    virtual void MarkHandles() {}
    virtual void Minimize() {}

    // ---- Effects (EffectFlag)
    void EnableEffectFlag(u32 bits) { effectFlags |= bits; }
    void DisableEffectFlag(u32 bits) { effectFlags &= ~bits; }
    u32 IsEffectFlag(u32 bits) const { return effectFlags & bits; }
    // Kept for a renderer with these effects; the console's has neither.
    void SetColorFilter(const Color& color) { colorFilter = color; }
    void SetDOF_Depth(f32 depth) { depthOfField = depth; }
    /// Factors of the directional and the ambient light on software vertices; the third is only kept.
    void SetLightFactor(f32 directional, f32 ambient) { lightFactor = {directional, ambient}; }
    void GetLightFactor(f32& directional, f32& ambient) const;
    void SetCurrentFogColor(const Vec3f& color) { fogColor = color; }
    const Vec3f& GetCurrentFogColor() const { return fogColor; }

    /// Light in the special vision: of everything, and of highlighted nodes.
    void SetSpecialVisionColor(const Vec3f& ambient, const Vec3f& diffuse, const Vec3f& highlightedAmbient,
                               const Vec3f& highlightedDiffuse);
    /// Replaces the light of a highlighted node; any other keeps its own.
    void GetSpecialVisionColor(Vec3f& ambient, Vec3f& diffuse, const Node_Z* node) const;

    // ---- Settings
    f32 GetParticlesFadeDist() const { return ParticlesFadeDist; }
    void SetLodPatchMax(s32 level) { LodPatchMax = level; }
    s32 GetLodPatchMax() const { return LodPatchMax; }

    /// Chosen by commands; the console draws the same with all of them.
    struct Quality {
        u32 lightingType = 0; ///< 0 to 4
        u32 lodTexture = 0;
        u32 textureFiltering = 0; ///< 0 to 3
        u32 maxAnisotropy = 1;
    };
    Quality quality;

protected:
    static constexpr s32 NbTextureStages = 11;

    /// Over the full screen: what development wants to see.
    void DrawOverlay(DrawInfo_Z& info);

    Viewport_Z viewports[NbViewports];
    bool isDividedWide = false; ///< two viewports lie side by side, not one above the other
    s32 nbViewports = 0;
    s32 activeViewport = 0;
    s32 width = 100, height = 100;
    Material_Z* activeMaterial = nullptr;
    Bitmap_Z* activeTextures[NbTextureStages] = {}; ///< 0 the material's, 1 the radiosity
    u32 effectFlags = EffectFlag::Bloom | EffectFlag::VSync | EffectFlag::ImagesOff;
    RendererOverlay_Z overlay;

private:
    // Each scales the distances that objects have stored.
    static constexpr f32 LodDist = 10;     ///< at which levels of detail change
    static constexpr f32 LodFadeDist = 10; ///< at which meshes and figures fade away
    static constexpr f32 ParticlesFadeDist = 20;

    // The first three are kept for who sets them: the console draws the same with any.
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
