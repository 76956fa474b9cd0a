/// A simulated game controller that SDL treats as a real one. Create it after SDL's game controllers have been started.
#pragma once

#include "NumberTypes.h"
#include <SDL.h>

struct HostController {
    explicit HostController(SDL_JoystickType type = SDL_JOYSTICK_TYPE_GAMECONTROLLER,
                            Uint16 axes = SDL_CONTROLLER_AXIS_MAX) {
        SDL_VirtualJoystickDesc description = {};
        description.version = SDL_VIRTUAL_JOYSTICK_DESC_VERSION;
        description.type = Uint16(type);
        description.naxes = axes;
        description.nbuttons = SDL_CONTROLLER_BUTTON_MAX;
        description.userdata = this;
        description.Rumble = [](void* self, Uint16 low, Uint16) {
            static_cast<HostController*>(self)->rumbles = low > 0;
            return Done();
        };
        index = SDL_JoystickAttachVirtualEx(&description);
        joystick = SDL_JoystickOpen(index);
    }

    /// What a callback answers for success. SDL 2 wants 0. But if SDL 2 is only a layer over SDL 3, 0 means a failure;
    /// the patch number is then 50 or more.
    static int Done() {
        SDL_version version;
        SDL_GetVersion(&version);
        return version.patch >= 50 ? 1 : 0;
    }

    int index = -1;
    SDL_Joystick* joystick = nullptr;
    bool rumbles = false;
};
