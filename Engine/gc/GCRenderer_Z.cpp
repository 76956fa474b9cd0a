/*
 * Starts and stops the video output and brackets each frame between BeginRender and EndRender.
 * EndRender copies the picture out, hands its address to the video output, and then waits for as
 * many retraces as the flags demand.
 */
#include "GCRenderer_Z.h"
#include "Globals_Z.h"
#include "clock.h"
#include "graphics.h"
#include "video_output.h"

namespace {
constexpr GXColor Black = {0, 0, 0, 255};
constexpr u32 FarthestDepth = 0xFFFFFF;
} // namespace

bool GCRenderer_Z::Init(s32 width, s32 height) {
    if (!Renderer_Z::Init(width, height)) return false;
    VIInit();
    GXSetCopyClear(Black, FarthestDepth);

    // Black until the second frame: the first one is drawn while nothing is set up yet.
    frameCount = 0;
    VISetNextFrameBuffer(CurrentBuffer());
    blanked = true;
    VISetBlack(true);
    VIFlush();
    VIWaitForRetrace();
    frameCount = 1;
    return true;
}

void GCRenderer_Z::Shut() {
    Renderer_Z::Shut();
    blanked = true;
    VISetBlack(true);
    VIFlush();
    VIWaitForRetrace();
}

void GCRenderer_Z::BeginRender() {
    Renderer_Z::BeginRender();
    GXSetViewport(0, 0, FrameWidth, FrameHeight, 0, 1);
    GXSetScissor(0, 0, FrameWidth, FrameHeight);
    retraceAtBegin = VIGetRetraceCount();
}

void GCRenderer_Z::EndRender(f32 dt) {
    Renderer_Z::EndRender(dt);
    GXSetCopyClear(Black, FarthestDepth);
    GXCopyDisp(CurrentBuffer(), true);
    // Init leaves frameCount at 1, so the first EndRender skips this and the second, with 2, ends
    // the black screen.
    if (frameCount >= 2 || !blanked) {
        blanked = false;
        VISetBlack(false);
        VISetNextFrameBuffer(CurrentBuffer());
        VIFlush();
    }

    bool twoRetraces = gData.HasGameFlag(GameFlag::TwoRetraces);
    if (twoRetraces) waitRetraceAfter(retraceAtBegin);
    u32 retraces = VIGetRetraceCount() - retraceAtBegin;
    // With TwoRetraces, a count of 0 or 1 waits once more and 2 doesn't. Without it, only a count
    // of 0 waits.
    if (IsEffectFlag(EffectFlag::VSync) && retraces <= (twoRetraces ? 1 : 0)) VIWaitForRetrace();
    VIFlush();
    // Must come last, because CurrentBuffer picks the address by this count.
    ++frameCount;
}
