/// The built-in debug font: 8 x 8 pixels, available before any file is loaded.
#pragma once

#include "Material_Z.h"

class Renderer_Z;

class FontString_Z {
public:
    /// Makes the material that shows the font.
    void Init();
    void MarkHandles() const { MarkLink(material); }
    /// Draws a text in which each byte is a character; '\n' and '~' start a new line.
    void DrawString(Renderer_Z& renderer, const Vec2f& position, const char* text, const Color& color, f32 depth,
                    f32 scale) const;

private:
    Material_ZHdl material;
};
