/*
 * Small pictures are painted from a formula, enlarged by refineLetters and compared with the same
 * formula at the finer texels.
 */
#include "finer_letters.h"

#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>

namespace {

constexpr u32 Side = 24;

template <class ValueAt>
Picture paint(ValueAt valueAt) {
    Picture picture = {Side, Side, {}};
    for (u32 i = 0; i < Side * Side; i++) {
        // The formula is taken at the texel's centre, hence the added half.
        const f32 value = std::clamp(valueAt(f32(i % Side) + 0.5f, f32(i / Side) + 0.5f), 0.0f, 1.0f);
        picture.pixels.insert(picture.pixels.end(), {255, 255, 255, u8(std::lround(value * 255))});
    }
    return picture;
}

TEST(FinerLetters, ARingKeepsItsPlaceAndGetsASharpEdge) {
    // Depth inside a ring of radius 7 and width 3: positive inside, 0 on its edge. Adding 0.5
    // below puts the edge at half alpha.
    const auto inside = [](f32 x, f32 y) { return 1.5f - std::abs(std::hypot(x - 11.3f, y - 12.1f) - 7); };
    const Picture fine = refineLetters(paint([&](f32 x, f32 y) { return inside(x, y) + 0.5f; }));
    ASSERT_EQ(fine.width, Side * FinerTexels);
    for (u32 y = 0; y < fine.height; y++) {
        for (u32 x = 0; x < fine.width; x++) {
            const f32 depth = inside((f32(x) + 0.5f) / FinerTexels, (f32(y) + 0.5f) / FinerTexels);
            if (std::abs(depth) < 0.3f) continue; // too near the edge, in texels of the coarse picture
            ASSERT_EQ(fine.At(x, y)[3], depth > 0 ? 255 : 0) << x << " " << y << ": " << depth;
        }
    }
}

TEST(FinerLetters, ASoftShadeStaysSoft) {
    const Picture fine = refineLetters(paint([](f32 x, f32) { return x / Side; }));
    // Eight texels are left out on either side, where the picture's border affects the shade.
    for (u32 x = 8; x < fine.width - 8; x++)
        ASSERT_NEAR(fine.At(x, 40)[3], (f32(x) + 0.5f) / f32(fine.width) * 255, 1.5f) << x;
}

} // namespace
