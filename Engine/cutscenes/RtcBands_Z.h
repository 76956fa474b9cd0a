/// The bands above and below a cutscene's picture. They move by drawn frames, whatever the cutscene's speed.
#pragma once

#include "Math_Z.h"

class Viewport_Z;

class RtcBands_Z {
public:
    // Each takes the value of its message.
    /// Bytes: frames, then the upper and the lower band in percent of the height.
    void MoveIn(u32 value, s32 viewportHeight);
    /// The frames.
    void MoveOut(u32 value) { on = false, nbSteps = u8(value), step = 0; }
    /// Bytes: red, green, blue.
    void SetColor(u32 value) { color = Color::FromBytes(u8(value >> 16), u8(value >> 8), u8(value), 255); }
    void Remove() { on = false, nbSteps = step = 0; }

    /// Also takes the next step.
    void Draw(const Viewport_Z& viewport);

private:
    bool on = false;
    u8 nbSteps = 0, step = 0;
    u8 top = 0, bottom = 0; ///< pixels
    Color color = COLOR_BLACK;
};
