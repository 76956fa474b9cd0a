/*
 * Runs the parts of a frame that don't depend on how things are drawn: it lays out the viewports,
 * draws them in turn, and puts the overlay on top. Init sets the size and the screen's shape;
 * InitViewport must then place the players' viewports, as their number starts at 0. In each frame,
 * BeginRender comes first, then Draw, then EndRender. Changing the active viewport flushes the one
 * before it. The class also computes light and fog for single vertices, and keeps lists of the
 * buffers it creates, which Shut deletes.
 */
#include "Renderer_Z.h"
#include "ABC_ScriptManager.h"
#include "Camera_Z.h"
#include "ClassManager_Z.h"
#include "Console_Z.h"
#include "DrawInfo_Z.h"
#include "GameManager_Z.h"
#include "Globals_Z.h"
#include "Light_Z.h"
#include "ProgramControl_Z.h"
#include "SoundManager_Z.h"
#include "SystemDatas_Z.h"

namespace {
constexpr f32 Ratio4x3 = 4.0f / 3.0f;
constexpr f32 Ratio16x9 = 16.0f / 9.0f;
} // namespace

Renderer_Z::Renderer_Z() {
    // The console must exist before the renderer, or the commands are not registered.
    if (gData.Cons) RegisterRendererCommands();
}

Renderer_Z::~Renderer_Z() = default;

bool Renderer_Z::Init(s32 newWidth, s32 newHeight) {
    // Places just the full screen. The players' viewports keep their old rectangles until
    // InitViewport is called again.
    SetSize(newWidth, newHeight);
    SwitchScreen(Screen4x3);
    return true;
}

template <class Buffer>
static void DeleteAll(DynArray_Z<Buffer*, 8>& buffers) {
    for (Buffer* buffer : buffers) delete buffer;
    buffers.Flush();
}

void Renderer_Z::Shut() {
    DeleteAll(vertexBuffers);
    DeleteAll(indexBuffers);
}

// ---- The frame

void Renderer_Z::BeginRender() {
    activeMaterial = nullptr;
    for (Bitmap_Z*& texture : activeTextures) texture = nullptr;
    // Two viewports are the one layout that depends on the screen's shape. SwitchScreen doesn't
    // lay them out again, so a change is noticed here, before anything is drawn.
    if (nbViewports == 2 && IsWide() != isDividedWide) InitViewport(2);
}

void Renderer_Z::Draw(f32 dt) {
    for (s32 i = 0; i < nbViewports; ++i) Draw(i, dt);
    // Comes last, so that it lies over the players' viewports.
    Draw(FullScreen, dt);
}

void Renderer_Z::Draw(s32 index, f32 dt) {
    // Must come before the viewport draws, since it flushes the previous one and makes this one's
    // projection current.
    SetActiveViewport(index);
    DrawInfo_Z info;
    info.viewportIndex = index;
    info.dt = dt;
    info.LodDist = LodDist;
    info.LodFadeDist = LodFadeDist;
    info.ParticlesFadeDist = ParticlesFadeDist;
    viewports[index].Draw(info);
    // Tied to the full screen, so the overlay is drawn once per frame and not once per player.
    if (index == FullScreen) DrawOverlay(info);
}

void Renderer_Z::DrawOverlay(DrawInfo_Z& info) {
    SetActiveMaterial(nullptr);
    if (gData.GameMgr) gData.GameMgr->DebugDisplay();
    if (gData.ScriptMgr) gData.ScriptMgr->Draw(info);
    if (gData.SoundMgr) gData.SoundMgr->Draw(info);
    if (gData.ClassMgr) gData.ClassMgr->Draw(info);
    overlay.Draw(*this, info.dt);
    if (gData.Cons) gData.Cons->Draw(info);
    FlushActiveViewport(); // typed commands or the garbage collection may delete the materials before the frame ends
}

// Draws what was still recorded after the last flush.
void Renderer_Z::EndRender(f32 dt) { FlushActiveViewport(); }

// ---- Viewports

void Renderer_Z::SetSize(s32 newWidth, s32 newHeight) {
    width = newWidth;
    height = newHeight;
    viewports[FullScreen].SetPosAndSize(0, 0, width, height);
    viewports[FullScreen].SetRenderer(this);
}

void Renderer_Z::InitViewport(u32 split) {
    if (split < 1 || split > 4) return;
    nbViewports = s32(split);
    isDividedWide = IsWide(); // on a wide screen, two viewports one above the other would be too flat
    // Two pixels between the viewports stay black.
    const s32 halfWidth = width / 2 - 1, halfHeight = height / 2 - 1;
    // At 640 x 480, the left half covers columns 0 to 318 and the right half starts at 321, which
    // leaves 319 and 320 black. Rows work the same way, with 239 and 240.
    const s32 right = width / 2 + 1, below = height / 2 + 1;
    if (split == 1) {
        viewports[0].SetPosAndSize(0, 0, width, height);
    } else if (split == 2 && isDividedWide) {
        viewports[0].SetPosAndSize(0, 0, halfWidth, height);
        viewports[1].SetPosAndSize(right, 0, halfWidth, height);
    } else if (split == 2) {
        viewports[0].SetPosAndSize(0, 0, width, halfHeight);
        viewports[1].SetPosAndSize(0, below, width, halfHeight);
    } else {
        // Row by row: viewport 2 is at the lower left. With three players, the lower right quarter
        // stays empty.
        for (s32 i = 0; i < nbViewports; ++i)
            viewports[i].SetPosAndSize(i % 2 ? right : 0, i / 2 ? below : 0, halfWidth, halfHeight);
    }
    for (s32 i = 0; i < nbViewports; ++i) viewports[i].SetRenderer(this);
}

void Renderer_Z::SetActiveViewport(s32 index) {
    SetCurrentFogColor(VEC3F_NULL);
    // Must happen while `activeViewport` still has its old value, because the recorded draws
    // belong to that viewport.
    FlushActiveViewport();
    activeViewport = index;
    // Set the matrix of the camera's node again, in case other code has changed it.
    const Viewport_Z& viewport = viewports[index];
    if (Camera_Z* camera = viewport.GetCameraObject()) camera->UpdateInverseWorldMatrix(viewport.GetCamera().Get());
}

void Renderer_Z::GetRendererParams(f32& horizontalSize, f32& verticalSize, f32& unused, f32& horizontalCenter,
                                   f32& verticalCenter) const {
    const Viewport_Z& viewport = viewports[activeViewport];
    horizontalSize = viewport.GetHSize();
    verticalSize = viewport.GetVSize();
    unused = 0;
    horizontalCenter = viewport.GetHCenter();
    verticalCenter = viewport.GetVCenter();
}

// ScreenAsWindow keeps the present ratio and just sets the flag. The other two types clear the
// flag, so the ratio stays fixed.
void Renderer_Z::SwitchScreen(ScreenType type) {
    if (type == Screen4x3) ScreenRatio = Ratio4x3;
    if (type == Screen16x9) ScreenRatio = Ratio16x9;
    FollowsWindow = type == ScreenAsWindow;
}

// The limit is about 1.56, so a 16:10 screen (1.6) counts as wide.
bool Renderer_Z::IsWide() { return ScreenRatio > (Ratio4x3 + Ratio16x9) / 2; }

// On a 16:9 screen the width is 0.75: about column 320, x = 0 moves to 80. Min keeps drawings from
// being widened on screens narrower than 4:3.
Renderer_Z::Narrowing Renderer_Z::KeepShapesAbout(f32 column) { return {column, Min(Ratio4x3 / ScreenRatio, 1.0f)}; }

f32 Renderer_Z::GetFreq() const { return gData.HasGameFlag(GameFlag::Timing50Hz) ? 50.0f : 60.0f; }

// ---- Drawing

void Renderer_Z::SetBlankMaterial() {
    Material_Z* blank = gData.SystemDatas ? gData.SystemDatas->GetDefaultMaterial().Get() : nullptr;
    // Without a default material, the bound one stays.
    if (blank) SetActiveMaterial(blank);
}

void Renderer_Z::ApplyDirectionalOnVertex(Vertex3D& vertex, const Vec3f& normal, const LightData_Z& data) const {
    const LightValues_Z& light = data.Values;
    Vec3f diffuse = light.Color * lightFactor.x, ambient = light.Ambient * lightFactor.y;
    // The special vision replaces both colours, so the light's own colours and `lightFactor` have
    // no effect then.
    if (IsEffectFlag(EffectFlag::SpecialVision | EffectFlag::SpecialVision2))
        diffuse = visionDiffuse, ambient = visionAmbient;
    // The product of the vectors is a dot product. A normal that points away from `Direction`
    // gives a negative value, clamped to 0, which leaves the ambient light alone. With a diffuse
    // light of 0.6, a dot product of 0.5 and an ambient light of 0.2, the vertex's colour is
    // halved. Alpha doesn't change.
    const Vec3f lit = diffuse * Clamp(normal * light.Direction, 0.0f, 1.0f) + ambient;
    vertex.color.r = Clamp(vertex.color.r * lit.x, 0.0f, 1.0f);
    vertex.color.g = Clamp(vertex.color.g * lit.y, 0.0f, 1.0f);
    vertex.color.b = Clamp(vertex.color.b * lit.z, 0.0f, 1.0f);
}

void Renderer_Z::ApplyFogOnVertex(Vertex3D& vertex, const Vec4f& plane) const {
    // Fog is full on the plane and on its negative side, and fades to none at a value of 255. A
    // value of 51 gives 0.8.
    vertex.fog = 1 - Clamp(vertex.position * Vec3f(plane) + plane.w, 0.0f, 255.0f) / 255.0f;
}

void Renderer_Z::GetScreen2DPt(Vec2f& out, const Vec2f& p, const Vec2f& origin, const Vec2f& offset,
                               const Vec2f& rotation, f32 scale) {
    // Scales about `origin` before turning. With scale 2 and rotation (0, 1), a point 10 to the
    // right of `origin` lands 20 above `offset`, as y points downwards.
    const Vec2f d = (p - origin) * scale;
    out = Vec2f(d.x * rotation.x + d.y * rotation.y, d.y * rotation.x - d.x * rotation.y) + offset;
}

void Renderer_Z::MakeAVI() {
    EnableEffectFlag(EffectFlag::Recording);
    ProgramDefaultFlag();
    // Cleared after ProgramDefaultFlag, so that the statistics stay out of the recording whatever
    // that call sets. CloseAVI doesn't turn them on again.
    gData.ProgramFlags &= ~ProgramFlag::DisplayFps;
}

// ---- Buffers

template <class MemoryBuffer, class Buffer>
static Buffer* CreateBuffer(DynArray_Z<Buffer*, 8>& buffers, s32 size) {
    Buffer* buffer = new MemoryBuffer;
    // A buffer is returned only once it has storage and is on the list, since Shut finds it there.
    // If a step fails, deleting the buffer also frees its storage; deleting null does nothing.
    if (buffer && buffer->Create(size) && buffers.Add(buffer) >= 0) return buffer;
    delete buffer;
    return nullptr;
}

VertexBuffer_Z* Renderer_Z::CreateVertexBuffer(s32 size) {
    return CreateBuffer<BaseVertexBuffer_Z>(vertexBuffers, size);
}
IndexBuffer_Z* Renderer_Z::CreateIndexBuffer(s32 count) {
    // The caller counts indices, Create counts bytes: 300 indices take 600.
    return CreateBuffer<BaseIndexBuffer_Z>(indexBuffers, count * s32(sizeof(u16)));
}

/// Deletes a buffer, and removes it from its list. False when it isn't on the list.
template <class Buffer>
static bool DeleteBuffer(DynArray_Z<Buffer*, 8>& buffers, Buffer* buffer) {
    const s32 index = buffers.Contains(buffer);
    // A pointer that isn't on the list is never deleted.
    if (index < 0) return false;
    buffers.Remove(index);
    delete buffer;
    return true;
}

void Renderer_Z::DeleteVertexBuffer(VertexBuffer_Z* vb) {
    // Null is accepted silently; another unknown pointer fails the check.
    if (!DeleteBuffer(vertexBuffers, vb)) CHECK_Z(vb == NULL, "Unknown DeleteVertexBuffer");
}
void Renderer_Z::DeleteIndexBuffer(IndexBuffer_Z* ib) {
    if (!DeleteBuffer(indexBuffers, ib)) CHECK_Z(ib == NULL, "Unknown DeleteIndexBuffer");
}

// ---- Light

void Renderer_Z::GetLightFactor(f32& directional, f32& ambient) const {
    directional = lightFactor.x;
    ambient = lightFactor.y;
}

void Renderer_Z::SetSpecialVisionColor(const Vec3f& ambient, const Vec3f& diffuse, const Vec3f& newHighlightedAmbient,
                                       const Vec3f& newHighlightedDiffuse) {
    visionAmbient = ambient;
    visionDiffuse = diffuse;
    highlightedAmbient = newHighlightedAmbient;
    highlightedDiffuse = newHighlightedDiffuse;
}

void Renderer_Z::GetSpecialVisionColor(Vec3f& ambient, Vec3f& diffuse, const Node_Z* node) const {
    // The caller must fill both colours beforehand, because a null node or one without the flag
    // leaves them untouched.
    if (!node || !node->HasFlag(NodeFlag::Highlighted)) return;
    ambient = highlightedAmbient;
    diffuse = highlightedDiffuse;
}
