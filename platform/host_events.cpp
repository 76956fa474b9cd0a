#include "host_events.h"
#include "console_os.h"
#include "video_output.h"

#include <SDL.h>

namespace {

void onKey(const SDL_KeyboardEvent& event) {
    const bool pressed = event.state == SDL_PRESSED;
    const SDL_Keycode key = event.keysym.sym;
    if (key == SDLK_F12) {
        if (pressed)
            pressResetButton();
        else
            releaseResetButton();
    }
    const bool altEnter = key == SDLK_RETURN && (event.keysym.mod & KMOD_ALT);
    if (!pressed || event.repeat) return;
    if (key == SDLK_F11 || altEnter)
        toggleFullScreen();
    else
        noteKeyDown(u32(event.keysym.scancode));
}

} // namespace

void takeHostEvents() {
    if (!SDL_WasInit(SDL_INIT_EVENTS)) return;
    for (SDL_Event event; SDL_PollEvent(&event);) {
        switch (event.type) {
        case SDL_QUIT: switchOff(); break;
        case SDL_KEYDOWN:
        case SDL_KEYUP: onKey(event.key); break;
        default: break;
        }
    }
}
