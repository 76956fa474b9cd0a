/// The virtual pad of a creature, one record per frame. A controller or the creature's orders set `Pressed`, `Latched`
/// and the vectors. The creature's mover fills in the rest: what has just changed, and the times.
#pragma once

#include "Math_Z.h"

struct PCButton_Z {
    f32 PressedTime = 0;  ///< seconds that it has been held; 0 while it is up
    f32 SincePress = 0;   ///< seconds; 0 in the frame of the press
    f32 SinceRelease = 0; ///< seconds; 0 in the frame of the release
    bool Pressed = false;
    bool JustPressed = false;
    bool JustReleased = false;
    bool Latched = false; ///< the press was meant for something else, such as a menu: it doesn't set JustPressed

    /// Fills in the times and what has just changed. `last` is the same button in the last frame.
    void Follow(const PCButton_Z& last, f32 dt);
};

/// Indices of `PCommand_Z::Buttons`. ButtonActions (PlayerMove_Pad.cpp) has the action of each, in this order.
namespace Button {
enum : s32 {
    Fight,
    Jump,
    Context, ///< a press punches or picks things up; while it is held, the hero catches hold and climbs
    Dash,
    Hud,
    Search,
    MiniGame0,
    MiniGame1,
    MiniGame2,
    MiniGame3,
    MiniGame4,
    MiniGame5,
    MiniGame6,
    MiniGame7,
    Count
};
}

struct PCommand_Z {
    PCButton_Z Buttons[Button::Count];
    Vec3f Stick = VEC3F_NULL;       ///< of a controller: x to the right, z up, at most 1 long
    Vec3f CameraStick = VEC3F_NULL; ///< the same for the stick that turns the camera
    Vec3f WantedMove = VEC3F_NULL;  ///< in the world; a full stick is 1 long
};
