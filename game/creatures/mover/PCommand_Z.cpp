/*
 * Derives a button's press and release edges and its timers from last frame's record; a latch
 * lasts until release.
 */
#include "PCommand_Z.h"

void PCButton_Z::Follow(const PCButton_Z& last, f32 dt) {
    Latched = Pressed && (Latched || last.Latched);
    JustPressed = Pressed && !last.Pressed && !Latched;
    JustReleased = last.Pressed && !Pressed;
    PressedTime = Pressed ? last.PressedTime + dt : 0;
    SincePress = JustPressed ? 0 : last.SincePress + dt;
    SinceRelease = JustReleased ? 0 : last.SinceRelease + dt;
}
