/// The built-in debug font: 8 x 8 pixels, there before any file is loaded.
#pragma once

#include "Math_Z.h"

class Renderer_Z;

class FontString_Z {
public:
    void Init() {}
    void MarkHandles() {}
    void DrawString(Renderer_Z& renderer, const Vec2f& position, const char* text, const Color& color, f32 depth,
                    f32 scale) {}
    // To build: the font and its material.
};
