/// The bars at the top and the bottom of the viewport during a cutscene (letterbox). They move by one step for each
/// drawn frame, whatever the cutscene's speed.
#pragma once

#include "Math_Z.h"

class Viewport_Z;

class RtcBands_Z {
public:
    // Each of the next three functions carries out a message of the cutscene. `value` is the message's value.
    /// Bytes of `value`: the number of frames that the movement takes, then the heights of the upper and the lower bar
    /// in percent of the viewport's height.
    void MoveIn(u32 value, s32 viewportHeight);
    /// `value`: the number of frames that the movement takes.
    void MoveOut(u32 value) { on = false, nbSteps = u8(value), step = 0; }
    /// Bytes of `value`: red, green, blue.
    void SetColor(u32 value) { color = Color::FromBytes(u8(value >> 16), u8(value >> 8), u8(value), 255); }
    void Remove() { on = false, nbSteps = step = 0; }

    /// Draws the bars and moves them by a step.
    void Draw(const Viewport_Z& viewport);

private:
    bool on = false;
    u8 nbSteps = 0, step = 0;
    u8 top = 0, bottom = 0; ///< the full heights of the bars, in pixels
    Color color = COLOR_BLACK;
};
