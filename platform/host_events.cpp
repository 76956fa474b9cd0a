#include "host_events.h"
#include "console_os.h"
#include "controllers.h"
#include "video_output.h"

#include <SDL.h>

namespace {

void onKeyDown(const SDL_Keysym& key) {
    const bool withAlt = key.mod & KMOD_ALT;
    if (key.sym == SDLK_F12 && key.mod & KMOD_CTRL) // not F12 alone: a player who misses F11 mustn't reset the game
        pressResetButton();
    else if (key.sym == SDLK_F11 || (key.sym == SDLK_RETURN && withAlt))
        toggleFullScreen();
    else if (!withAlt) // Alt+Tab and similar keys are meant for the desktop
        noteKeyDown(key.scancode);
}

void onKeyUp(const SDL_Keysym& key) {
    if (key.sym == SDLK_F12 && OSGetResetButtonState()) releaseResetButton();
    noteKeyUp(key.scancode);
}

} // namespace

void takeHostEvents() {
    if (!SDL_WasInit(SDL_INIT_EVENTS)) return;
    for (SDL_Event event; SDL_PollEvent(&event);) {
        switch (event.type) {
        case SDL_QUIT: switchOff(); break;
        case SDL_KEYDOWN:
            if (!event.key.repeat) onKeyDown(event.key.keysym);
            break;
        case SDL_KEYUP: onKeyUp(event.key.keysym); break;
        case SDL_CONTROLLERBUTTONDOWN:
        case SDL_CONTROLLERBUTTONUP:
            noteControllerButton(event.cbutton.which, event.cbutton.button, event.cbutton.state == SDL_PRESSED);
            break;
        default: break;
        }
    }
}
