#include "host_events.h"
#include "console_os.h"
#include "controllers.h"
#include "video_output.h"

#include <SDL.h>
#include <utility>

// SDL_syswm.h declares types for each system that is defined. Leave X11 out: its headers define words such as "None".
#define SDL_VIDEO_DRIVER_WAYLAND 1
#undef SDL_VIDEO_DRIVER_X11
#include <SDL_syswm.h>

namespace {

void onKeyDown(const SDL_Keysym& key) {
    const bool withAlt = key.mod & KMOD_ALT;
    if (key.sym == SDLK_F11 || (key.sym == SDLK_RETURN && withAlt))
        toggleFullScreen();
    else if (!withAlt) // Alt+Tab and similar keys are meant for the desktop
        noteKeyDown(key.scancode);
}

void onWindowEvent(u8 event) {
    if (event == SDL_WINDOWEVENT_SIZE_CHANGED) noteNewWindowSize();
    if (event == SDL_WINDOWEVENT_FOCUS_LOST || event == SDL_WINDOWEVENT_LEAVE) noteFocusLost();
    if (event == SDL_WINDOWEVENT_CLOSE) {
        SDL_FlushEvent(SDL_QUIT); // SDL sends it, too, when the last window is closed
        closeWindow();
    }
}

} // namespace

bool isDesktopGone() {
    SDL_Window* const window = SDL_GL_GetCurrentWindow();
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    if (!window || !SDL_GetWindowWMInfo(window, &info) || info.subsystem != SDL_SYSWM_WAYLAND) return false;
    static void* const wayland = SDL_LoadObject("libwayland-client.so.0");
    static void* const getError = wayland ? SDL_LoadFunction(wayland, "wl_display_get_error") : nullptr;
    return getError && reinterpret_cast<int (*)(wl_display*)>(getError)(info.info.wl.display) != 0;
}

void takeHostEvents() {
    if (!SDL_WasInit(SDL_INIT_EVENTS)) return;
    // SDL may notice the desktop's end, too, and send SDL_QUIT. A second switchOff would end the program at once.
    static bool isClosed = false;
    for (SDL_Event event; !isDesktopGone() && SDL_PollEvent(&event);) {
        switch (event.type) {
        case SDL_QUIT:
            isClosed = true;
            switchOff();
            break;
        case SDL_KEYDOWN:
            if (!event.key.repeat) onKeyDown(event.key.keysym);
            break;
        case SDL_KEYUP: noteKeyUp(event.key.keysym.scancode); break;
        case SDL_MOUSEMOTION: noteMouseMove(event.motion.xrel, event.motion.yrel); break;
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
            if (event.button.button == SDL_BUTTON_LEFT)
                noteMouseButton(event.button.state == SDL_PRESSED && SDL_GetRelativeMouseMode());
            break;
        case SDL_WINDOWEVENT: onWindowEvent(event.window.event); break;
        case SDL_CONTROLLERBUTTONDOWN:
        case SDL_CONTROLLERBUTTONUP:
            noteControllerButton(event.cbutton.which, event.cbutton.button, event.cbutton.state == SDL_PRESSED);
            break;
        default: break;
        }
    }
    if (isDesktopGone() && !std::exchange(isClosed, true)) switchOff();
}
