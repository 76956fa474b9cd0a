/// The pixels of a picture while it is being painted. Each line of the picture's recipe paints something; Canvas.cpp
/// has a table of what a line can paint.
#pragma once

#include "MaterialWriter.h"
#include "SourceText.h"

/// A canvas is transparent at first. Positions are in pixels from the top left.
class Canvas {
public:
    /// `newFiner`: the canvas has this many times the width and height that the recipe says.
    Canvas(s32 newWidth, s32 newHeight, s32 newFiner = 1)
        : width(newWidth * newFiner), height(newHeight * newFiner), finer(newFiner),
          pixels(size_t(width * height), Color(0, 0, 0, 0)) {}

    s32 width, height, finer;
    f32 pixelWidth = 1; ///< the width of a pixel on the screen, as a multiple of its height

    Color& At(s32 x, s32 y) { return pixels[size_t(y * width + x)]; }
    /// Lays a colour over the pixel.
    void Cover(s32 x, s32 y, const Vec3f& color, f32 opacity) {
        if (opacity <= 0) return;
        Color& pixel = At(x, y);
        const f32 a = opacity + pixel.a * (1 - opacity);
        const Vec3f mixed = (color * opacity + Vec3f(pixel) * (pixel.a * (1 - opacity))) / a;
        pixel = {mixed.x, mixed.y, mixed.z, a};
    }
    /// Lays a colour over all pixels. `coverage` says how much of each pixel it covers, from 0 to 1, given the pixel's
    /// centre.
    template <class Coverage>
    void Cover(const Vec3f& color, f32 opacity, Coverage coverage) {
        for (s32 y = 0; y < height; ++y)
            for (s32 x = 0; x < width; ++x)
                Cover(x, y, color, opacity * Clamp(coverage(f32(x) + 0.5f, f32(y) + 0.5f), 0.0f, 1.0f));
    }

    /// Paints a line of the recipe: what it paints, in which colour, then the numbers that this needs.
    void Paint(SourceLine& line);
    BitmapWriter ToBitmap(bool cutOut) const;

private:
    std::vector<Color> pixels;
};
