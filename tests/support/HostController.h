/// A game controller that SDL takes for a real one. SDL must have its game controllers by then.
#pragma once

#include "NumberTypes.h"
#include <SDL.h>

struct HostController {
    HostController() {
        SDL_VirtualJoystickDesc description = {};
        description.version = SDL_VIRTUAL_JOYSTICK_DESC_VERSION;
        description.type = SDL_JOYSTICK_TYPE_GAMECONTROLLER;
        description.naxes = SDL_CONTROLLER_AXIS_MAX;
        description.nbuttons = SDL_CONTROLLER_BUTTON_MAX;
        description.userdata = this;
        description.Rumble = [](void* self, Uint16 low, Uint16) {
            static_cast<HostController*>(self)->rumbles = low > 0;
            return Done();
        };
        index = SDL_JoystickAttachVirtualEx(&description);
        joystick = SDL_JoystickOpen(index);
    }

    /// Where SDL 2 is a cover over SDL 3, known by its patch numbers from 50 on, it takes 0 for a failure.
    static int Done() {
        SDL_version version;
        SDL_GetVersion(&version);
        return version.patch >= 50 ? 1 : 0;
    }

    int index = -1;
    SDL_Joystick* joystick = nullptr;
    bool rumbles = false;
};
