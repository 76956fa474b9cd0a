#include "GCRenderer_Z.h"
#include "Camera_Z.h"
#include "Globals_Z.h"
#include "SurfaceCache_Z.h"
#include "TextureManager_Z.h"
#include "clock.h"
#include "video_output.h"
#include <algorithm>

namespace {
constexpr GXColor Black = {0, 0, 0, 255};
constexpr u32 FarthestDepth = 0xFFFFFF;
/// The near plane is a little nearer than the camera's, so that things exactly at that distance are drawn.
constexpr f32 NearMargin = 0.001f;
/// The far plane of a viewport without a camera.
constexpr f32 DefaultFar = 100;
/// The limits of ScreenRatio. A window beyond them gets black bars. With a ratio below 4:3, the frame would cut things
/// off at its sides.
constexpr f32 NarrowestScreen = 4.0f / 3, WidestScreen = 2.4f;

constexpr GXAttributeFormat Float = {}, Fixed10 = {GXAttributeType::S16, 10}, Fixed12 = {GXAttributeType::S16, 12};
/// One row for each VertexFormat.
constexpr GXVertexFormat Formats[VertexFormatCount] = {
    {Float, Fixed10, Fixed10},
    {Fixed10, Fixed10, Fixed10},
    {Fixed12, Fixed10},
    {Fixed10, Fixed10},
    {Float, Float},
    {Float},
    {Float, Float},
    {Float},
};
} // namespace

GCRenderer_Z& GetGCRenderer() { return static_cast<GCRenderer_Z&>(*gData.MainRdr); }

// ---- Start and end

bool GCRenderer_Z::Init(s32 newWidth, s32 newHeight) {
    if (!Renderer_Z::Init(newWidth, newHeight)) return false;
    VIInit();
    if (!frameBlocks.Init()) return false;
    GXSetCopyClear(Black, FarthestDepth);
    InitRenderStates();

    // Frames are counted from 1. The screen stays black until the second one is finished: during the first one, nothing
    // is set up yet.
    frameCount = 0;
    VISetNextFrameBuffer(CurrentBuffer());
    blanked = true;
    VISetBlack(true);
    VIFlush();
    VIWaitForRetrace();
    frameCount = 1;

    fontString.Init();
    return true;
}

void GCRenderer_Z::Shut() {
    Renderer_Z::Shut();
    blanked = true;
    VISetBlack(true);
    VIFlush();
    VIWaitForRetrace();
    releaseTexture(frameTexture);
    releaseTexture(halfFrameTexture);
    deferredDraws.Flush();
    frameBlocks.Shut();
    draw2D.Shut();
    draw3D.Shut();
}

void GCRenderer_Z::Minimize() {
    if (gData.TextureMgr) gData.TextureMgr->Minimize();
    deferredDraws.Minimize();
    draw2D.Minimize();
}

// ---- The frame

void GCRenderer_Z::InitRenderStates() {
    for (u32 i = 0; i < VertexFormatCount; ++i) defineVertexFormat(i, Formats[i]);
    renderContext = RenderContext::Current;
}

void GCRenderer_Z::BeginRender() {
    Renderer_Z::BeginRender();
    if (FollowsWindow) ScreenRatio = Clamp(windowRatio(), NarrowestScreen, WidestScreen);
    GXSetViewport(0, 0, FrameWidth, FrameHeight, 0, 1);
    GXSetScissor(0, 0, FrameWidth, FrameHeight);
    blendOp = UnknownBlendOp;
    const u32 retrace = VIGetRetraceCount();
    ChoosePace(retrace - retraceAtBegin);
    retraceAtBegin = retrace;
    if (gData.TextureMgr) gData.TextureMgr->BeginRender();
    InitRenderStates();
    draw2D.Begin();
}

void GCRenderer_Z::EndRender(f32 dt) {
    draw2D.End(*this);
    ForgetDeferredDraws();
    draw3D.EndRender();
    Renderer_Z::EndRender(dt);
    overlay.lightC1 = frameBlocks.GetState();
    if (gData.SurfaceCache) overlay.patchCD = gData.SurfaceCache->GetState();

    GXSetCopyClear(Black, FarthestDepth);
    DrawState(OpaqueState);
    setPictureRatio(ScreenRatio);
    GXCopyDisp(CurrentBuffer(), true);
    if (frameCount >= 2 || !blanked) {
        blanked = false;
        VISetBlack(false);
        VISetNextFrameBuffer(CurrentBuffer());
        VIFlush();
    }

    if (gData.HasGameFlag(GameFlag::TwoRetraces)) {
        waitRetraceAfter(retraceAtBegin);
        if (IsEffectFlag(EffectFlag::VSync) && VIGetRetraceCount() - retraceAtBegin <= 1) VIWaitForRetrace();
    } else if (VIGetRetraceCount() == retraceAtBegin) {
        VIWaitForRetrace();
    } else {
        showLatePicture();
    }
    VIFlush();
    ++frameCount;
}

/// If the graphics card is often too slow for a picture in each retrace, shows one in two retraces for a while: an even
/// 30 a second look better than an uneven 40. `retraces`: how long the last frame took.
void GCRenderer_Z::ChoosePace(u32 retraces) {
    // Of 360 frames, some 75 are late on a display of 50 Hz, and 115 with a card that needs 22 ms for each frame. In a
    // new level, a dozen more may be late.
    constexpr u32 Sample = 360, MostLate = 100;
    if (pace.slowFrames > 0) {
        if (--pace.slowFrames == 0) gData.GameFlags &= ~GameFlag::TwoRetraces;
        return;
    }
    if (gData.HasGameFlag(GameFlag::TwoRetraces) || !IsEffectFlag(EffectFlag::VSync)) return;
    if (retraces > 1 && ++pace.late > MostLate) {
        gData.GameFlags |= GameFlag::TwoRetraces;
        pace.slowFrames = pace.nextSlowFrames;
        pace.nextSlowFrames *= 2;
        pace.frames = pace.late = 0;
    } else if (++pace.frames == Sample) {
        // The card was fast enough. This shortens the next slow time by as long as the sample lasted.
        pace.nextSlowFrames = Max(pace.nextSlowFrames - Sample / 2, HalfAMinute);
        pace.frames = pace.late = 0;
    }
}

// ---- Viewports

void GCRenderer_Z::Draw(s32 index, f32 dt) {
    PrepareViewport(index);
    NoFog();
    NoOmnis();
    PushDo(DrawGroup::First);
    drawState = u16(~OpaqueState); // differs in every bit, so that all of it is set again
    StartDrawing();
    Renderer_Z::Draw(index, dt);
}

/// Whether two viewports share a pixel.
static bool Overlap(const Viewport_Z& a, const Viewport_Z& b) {
    return a.GetPosX() < b.GetPosX() + b.GetSizeX() && b.GetPosX() < a.GetPosX() + a.GetSizeX() &&
           a.GetPosY() < b.GetPosY() + b.GetSizeY() && b.GetPosY() < a.GetPosY() + a.GetSizeY();
}

void GCRenderer_Z::PrepareViewport(s32 index) {
    const Viewport_Z& viewport = viewports[index];
    // What earlier viewports drew here must not hide anything.
    const auto overlaps = [&](const Viewport_Z& earlier) { return Overlap(earlier, viewport); };
    if (viewport.GetCameraObject() && std::any_of(viewports, viewports + index, overlaps))
        ClearZBuffer(viewport.GetPosX(), viewport.GetPosY(), viewport.GetSizeX(), viewport.GetSizeY());
    Project(viewport);
}

void GCRenderer_Z::EnterWindow(const Viewport_Z& window) {
    ClearZBuffer(window.GetPosX(), window.GetPosY(), window.GetSizeX(), window.GetSizeY());
    Project(window);
    DrawState(OpaqueState);
}

void GCRenderer_Z::Project(const Viewport_Z& viewport) {
    s32 x = 0, y = 0, w = width, h = height;
    f32 nearest = DefaultNear - NearMargin, farthest = DefaultFar;
    f32 horizontal = 1, vertical = 1; // tangents of half the horizontal and half the vertical field of view

    if (const Camera_Z* camera = viewport.GetCameraObject()) {
        viewport.GetPosAndSize(x, y, w, h);
        nearest = Max(camera->GetNearClip(), DefaultNear) - NearMargin;
        farthest = camera->GetFarClip();
        SetWorldToCam(camera->GetViewMatrix());
        CHECK_Z(viewport.GetHRatio() > 0, "HRatio>0.f");
        CHECK_Z(viewport.GetVRatio() > 0, "VRatio>0.f");
        horizontal = viewport.GetHRatio();
        vertical = viewport.GetVRatio();
    }
    const f32 depth = farthest - nearest;
    perspective = {{{1 / horizontal, 0, 0, 0},
                    {0, 1 / vertical, 0, 0},
                    {0, 0, -nearest / depth, -farthest * nearest / depth},
                    {0, 0, -1, 0}}};
    orthographic = C_MTXOrtho(f32(y), f32(y + h), f32(x), f32(x + w), nearest, farthest);
    CurrentNear = nearest + NearMargin;
    SetPerspective();
    GXSetViewport(x, y, w, h, 0, 1);
    GXSetScissor(u32(x), u32(y), u32(w), u32(h));
}

void GCRenderer_Z::RestoreViewport() { Project(viewports[activeViewport]); }

void GCRenderer_Z::ClearZBuffer(s32 x, s32 y, s32 w, s32 h) {
    GXSetViewport(x, y, w, h, 0, 1);
    GXSetScissor(u32(x), u32(y), u32(w), u32(h));
    orthographic = C_MTXOrtho(f32(y), f32(y + h), f32(x), f32(x + w), DefaultNear, DefaultFar);
    GXSetZScaleOffset(0, 1);
    NoOmnis();
    DisableFog();
    SetActiveMaterial(nullptr);
    SetRenderContext(RenderContext::Textured);
    DrawState(DrawStateFlag::DepthWrite | DrawStateFlag::NoAlphaTest);
    const Vec2f min = {f32(x), f32(y)}, size = {f32(w), f32(h)};
    ImmediatQuad(VEC2F_NULL, VEC2F_ONE, min, min + size, size, {1, 1, 0, 1}, 0.9f);
    GXSetZScaleOffset(1, 0);
}
