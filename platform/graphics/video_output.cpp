#include "video_output.h"
#include "clock.h"
#include "console_os.h"
#include "graphics_internal.h"
#include "host_events.h"
#include "host_settings.h"
#include "packed_floats.h"

#include <SDL.h>
#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <zlib.h>

namespace {

// A finished frame. Its pixels are in `texture`; `buffer` is only the address by which the program names the frame.
struct StoredFrame {
    const void* buffer = nullptr;
    GXTexObj texture;
    GLuint target = 0;

    FrameSize size() const { return {texture.width, texture.height}; }
};

struct Video {
    SDL_Window* window = nullptr;
    SDL_GLContext context = nullptr;
    bool isStarting = false; // whether OpenGL is being started
    bool visible = false;    // false: the window is only memory, and nothing need be drawn into it
    bool fast = false;       // whether the driver uses a graphics card that is fast enough for a higher resolution
    bool tears = false;      // whether pictures tear unless they wait for the display
    bool waits = false;      // whether they wait now

    std::array<StoredFrame, 3> pictures; // one is shown, one waits for the next retrace, and one is being stored
    const void* nextBuffer = nullptr;    // what the program set, for VIFlush
    bool nextIsBlack = true;
    const StoredFrame* flushed = nullptr; // to be shown from the next retrace on; null: black
    u32 flushedAt = 0;
    const StoredFrame* shown = nullptr; // null: black
    f32 ratio = 4.0f / 3;
    bool drawn = false; // whether `shown` has already been drawn into the window
    FrameSize drawnSize;
};
Video video;

StoredFrame* findPicture(const void* buffer) {
    const auto found = std::ranges::find(video.pictures, buffer, &StoredFrame::buffer);
    return buffer && found != video.pictures.end() ? &*found : nullptr;
}

WindowSize firstWindowSize() { return hostSettings().windowSize.value_or(WindowSize()); }

FrameSize windowSize() {
    if (!video.visible) return {s32(firstWindowSize().width), s32(firstWindowSize().height)};
    FrameSize size;
    SDL_GL_GetDrawableSize(video.window, &size.width, &size.height);
    return size;
}

// The size of the picture, as large as the window allows.
FrameSize shownSize(const FrameSize& window) {
    return {std::min(window.width, s32(std::lround(f32(window.height) * video.ratio))),
            std::min(window.height, s32(std::lround(f32(window.width) / video.ratio)))};
}

// Lets pictures wait for the display, so that they don't tear, but only while the window has the focus: a hidden window
// may get one picture a second, and the game would run at that speed.
void chooseWaiting() {
    const bool waits = video.tears && SDL_GetWindowFlags(video.window) & SDL_WINDOW_INPUT_FOCUS;
    if (waits == video.waits) return;
    video.waits = waits;
    SDL_GL_SetSwapInterval(waits);
}

// Draws the picture into the window, with black around it.
void drawWindow(const FrameSize& window) {
    if (isDesktopGone()) return;
    const WholeTarget whole;
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    if (video.shown) {
        const FrameSize size = video.shown->size(), shown = shownSize(window);
        const s32 left = (window.width - shown.width) / 2, bottom = (window.height - shown.height) / 2;
        glBindFramebuffer(GL_READ_FRAMEBUFFER, video.shown->target);
        // Pictures are stored with the top row first, windows with the bottom one.
        glBlitFramebuffer(0, 0, size.width, size.height, left, bottom + shown.height, left + shown.width, bottom,
                          GL_COLOR_BUFFER_BIT, GL_LINEAR);
    }
    chooseWaiting();
    SDL_GL_SwapWindow(video.window);
    video.drawn = true;
    video.drawnSize = window;
}

// Starts to show what was flushed, once a retrace has passed since then.
void takeFlushed() {
    if (video.shown == video.flushed || retraceCount() == video.flushedAt) return;
    video.shown = video.flushed;
    video.drawn = false;
}

// Shows the current picture in the window. Runs after every retrace wait and at every frame end.
void present() {
    if (!video.window) return;
    takeFlushed();
    if (!video.visible) return;
    const FrameSize window = windowSize();
    if (!video.drawn || window != video.drawnSize) drawWindow(window);
}

// Whether the driver renders on the processor. That is too slow for a higher resolution than the console's.
// In a virtual machine, its name may be "virgl (LLVMPIPE ...)".
bool isSoftwareDriver() {
    const char* name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    return !name || std::ranges::any_of(std::array{"llvmpipe", "softpipe", "SwiftShader"},
                                        [name](const char* slow) { return strcasestr(name, slow); });
}

std::string withAdvice(const std::string& problem) {
    return problem +
           ".\nThe game needs a graphics driver with OpenGL 3.1. On a machine without a graphics card, Mesa's "
           "software driver will do: install libgl1-mesa-dri.\nOn a machine without a display, start with --headless.";
}

// Starts OpenGL 3.3, or else 3.1, which is all that many small computers have.
bool startOpenGL() {
    for (const int minor : {3, 1}) {
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, minor);
        video.context = SDL_GL_CreateContext(video.window);
        if (video.context) return true;
    }
    return false;
}

std::string noDriver(const char* what) {
    const std::string reason = SDL_GetError();
    if (video.window) SDL_DestroyWindow(video.window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
    video = {};
    return withAdvice(std::string(what) + (reason.empty() ? "" : " (" + reason + ")"));
}

/// Explains why the program ends. When a driver can't do what SDL asks of it, Xlib calls exit().
void explainExit() {
    if (video.isStarting) tellTheEnd(withAdvice("OpenGL can't be started"));
}

} // namespace

std::string openVideo(const char* title) {
    if (video.window) return {};
    SDL_SetHint(SDL_HINT_APP_NAME, title); // the desktop shows it in its list of volumes, for example
    if (hostSettings().headless) SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "offscreen", SDL_HINT_OVERRIDE);
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return noDriver("No display can be opened");
    video.visible = std::strcmp(SDL_GetCurrentVideoDriver(), "offscreen") != 0;
    SDL_ClearError(); // the error may come from another driver, which SDL tried first
    // Without a display, SDL takes the driver "offscreen", which shows nothing. That is only right if somebody chose
    // it, with --headless or SDL_VIDEODRIVER.
    if (!video.visible && !SDL_GetHint(SDL_HINT_VIDEODRIVER)) return noDriver("No display was found");

    video.isStarting = true;
    std::atexit(explainExit);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
    const u32 flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI;
    const WindowSize size = firstWindowSize();
    video.window = SDL_CreateWindow(title, SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, int(size.width),
                                    int(size.height), flags);
    if (!video.window) return noDriver("No window can be opened");
    SDL_ShowCursor(SDL_DISABLE); // the mouse only turns the camera
    SDL_StopTextInput();         // otherwise an input method, as for Chinese, takes the keys first
    if (!startOpenGL()) return noDriver("OpenGL can't be started");
    SDL_GL_SetSwapInterval(0); // retraces come from clock.h
    video.fast = epoxy_gl_version() >= 33 && !isSoftwareDriver();
    video.tears = video.fast && std::strcmp(SDL_GetCurrentVideoDriver(), "x11") == 0;

    openGraphics();
    video.isStarting = false;
    addHeartbeat(present);
    return {};
}

void nameWindow(const char* title) {
    if (video.window && std::strcmp(SDL_GetWindowTitle(video.window), title) != 0)
        SDL_SetWindowTitle(video.window, title);
}

void raiseWindow() {
    if (!video.visible) return;
    SDL_RaiseWindow(video.window);
    SDL_FlashWindow(video.window, SDL_FLASH_UNTIL_FOCUSED);
}

void toggleFullScreen() {
    if (!video.visible) return;
    const bool fill = !(SDL_GetWindowFlags(video.window) & SDL_WINDOW_FULLSCREEN);
    SDL_SetWindowFullscreen(video.window, fill ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
}

f32 windowRatio() {
    const FrameSize window = windowSize();
    return window.height > 0 ? f32(window.width) / f32(window.height) : video.ratio;
}

void setPictureRatio(f32 ratio) {
    if (ratio == video.ratio) return;
    video.ratio = ratio;
    video.drawn = false;
}

bool hasGraphicsCard() { return video.fast; }

bool hasFastWindow() { return video.visible && video.fast; }

bool drawsSmoothly() { return hostSettings().smooth || hasFastWindow(); }

FrameSize bestFrameSize() {
    constexpr s32 SmoothSamples = 4;
    FrameSize best;
    if (hostSettings().windowSize || hasFastWindow()) {
        const FrameSize shown = shownSize(windowSize());
        best = {std::max(shown.width, 1), std::max(shown.height, 1)};
    }
    if (drawsSmoothly()) best.samples = SmoothSamples;
    return best;
}

void storeFrame(const void* buffer) {
    if (StoredFrame* older = findPicture(buffer)) older->buffer = nullptr;
    StoredFrame* picture = video.pictures.data();
    while (picture == video.shown || picture == video.flushed) ++picture;
    picture->buffer = buffer;
    if (picture->target == 0) glGenFramebuffers(1, &picture->target);
    const FrameSize& size = frameSize();
    prepareTexture(picture->texture, u32(size.width), u32(size.height), GL_RGBA8);
    const WholeTarget whole;
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, picture->target);
    glFramebufferTexture2D(GL_DRAW_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, picture->texture.resident, 0);
    glBlitFramebuffer(0, 0, size.width, size.height, 0, 0, size.width, size.height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
}

void finishDrawing() {
    if (video.context) glFinish();
}

void VIInit() {
    if (const std::string problem = openVideo(""); !problem.empty()) giveUp(problem);
}

u32 VIGetTvFormat() { return u32(hostSettings().television()); }
void VISetNextFrameBuffer(const void* buffer) { video.nextBuffer = buffer; }
void VISetBlack(bool black) { video.nextIsBlack = black; }

void VIFlush() {
    present();
    video.flushed = video.nextIsBlack ? nullptr : findPicture(video.nextBuffer);
    video.flushedAt = retraceCount();
}

void showLatePicture() {
    --video.flushedAt;
    present();
}

void VIWaitForRetrace() { waitForRetrace(); }
u32 VIGetRetraceCount() { return retraceCount(); }

Picture shownPicture() {
    takeFlushed();
    if (!video.shown) {
        const FrameSize& size = frameSize();
        return {u32(size.width), u32(size.height), std::vector<u8>(size_t(size.width) * size_t(size.height) * 4)};
    }
    const WholeTarget whole;
    glBindFramebuffer(GL_READ_FRAMEBUFFER, video.shown->target);
    return readPixels(video.shown->size());
}

bool writePng(const Picture& picture, const std::filesystem::path& file) {
    // Each row begins with the number of its filter, 0 for none. The colours follow, without alpha.
    std::vector<u8> rows;
    rows.reserve(picture.height * (picture.width * 3 + 1));
    for (u32 y = 0; y < picture.height; y++) {
        rows.push_back(0);
        for (u32 x = 0; x < picture.width; x++) rows.insert(rows.end(), picture.At(x, y), picture.At(x, y) + 3);
    }
    uLongf packedSize = compressBound(rows.size());
    std::vector<u8> packed(packedSize);
    if (compress2(packed.data(), &packedSize, rows.data(), rows.size(), Z_BEST_SPEED) != Z_OK) return false;
    packed.resize(packedSize);

    std::ofstream out(file, std::ios::binary);
    const auto writeU32 = [&out](u32 value) {
        u8 bytes[4];
        storeU32(bytes, value);
        out.write(reinterpret_cast<const char*>(bytes), sizeof bytes);
    };
    const auto writeChunk = [&](const char* name, std::vector<u8> body) {
        writeU32(u32(body.size()));
        body.insert(body.begin(), name, name + 4);
        out.write(reinterpret_cast<const char*>(body.data()), std::streamsize(body.size()));
        writeU32(u32(crc32(0, body.data(), uInt(body.size()))));
    };
    std::vector<u8> header = {0, 0, 0, 0, 0, 0, 0, 0, 8, 2, 0, 0, 0}; // 8 bits a channel, red, green, blue
    storeU32(&header[0], picture.width);
    storeU32(&header[4], picture.height);
    out.write("\x89PNG\r\n\x1a\n", 8);
    writeChunk("IHDR", header);
    writeChunk("IDAT", std::move(packed));
    writeChunk("IEND", {});
    return bool(out.flush());
}
