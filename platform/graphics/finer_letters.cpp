#include "finer_letters.h"

#include <algorithm>
#include <array>

namespace {

constexpr u32 Channels = 4, Taps = 4;
using Color = std::array<f32, Channels>;
using Row = std::array<Color, Taps>;
using Weights = std::array<f32, Taps>;

// A smooth curve through four texels, at the finer ones between the middle two.
constexpr std::array<Weights, FinerTexels> curves() {
    std::array<Weights, FinerTexels> all = {};
    for (u32 i = 0; i < FinerTexels; i++) {
        const f32 t = (f32(i) + 0.5f) / FinerTexels, u = 1 - t;
        all[i] = {-t * u * u / 2, (1 - t * t * (5 - 3 * t) / 2), (1 - u * u * (5 - 3 * u) / 2), -u * t * t / 2};
    }
    return all;
}
constexpr std::array<Weights, FinerTexels> Curves = curves();

Color mix(const Row& row, const Weights& weights) {
    Color mixed = {};
    for (u32 tap = 0; tap < Taps; tap++)
        for (u32 i = 0; i < Channels; i++) mixed[i] += row[tap][i] * weights[tap];
    return mixed;
}

// How much steeper the way from the least to the most of a neighbourhood becomes: not at all for a soft shade.
f32 steepness(f32 contrast) {
    constexpr f32 Soft = 50, Hard = 130, Most = 4;
    return 1 + (Most - 1) * std::clamp((contrast - Soft) / (Hard - Soft), 0.0f, 1.0f);
}

} // namespace

Picture refineLetters(const Picture& coarse) {
    const s32 width = s32(coarse.width), height = s32(coarse.height), finer = s32(FinerTexels);
    Picture fine = {coarse.width * FinerTexels, coarse.height * FinerTexels, {}};
    fine.pixels.resize(coarse.pixels.size() * FinerTexels * FinerTexels);

    // Each step fills the square between the middles of four texels; those at the rim lie partly outside.
    for (s32 y = -1; y < height; y++) {
        for (s32 x = -1; x < width; x++) {
            std::array<Row, Taps> around;
            Color least, most;
            least.fill(255);
            most.fill(0);
            for (s32 j = 0; j < s32(Taps); j++) {
                for (s32 i = 0; i < s32(Taps); i++) {
                    const u8* texel =
                        coarse.At(u32(std::clamp(x + i - 1, 0, width - 1)), u32(std::clamp(y + j - 1, 0, height - 1)));
                    for (u32 c = 0; c < Channels; c++) {
                        const f32 value = texel[c];
                        around[u32(j)][u32(i)][c] = value;
                        least[c] = std::min(least[c], value);
                        most[c] = std::max(most[c], value);
                    }
                }
            }
            Color steep;
            for (u32 c = 0; c < Channels; c++) steep[c] = steepness(most[c] - least[c]);

            for (s32 i = 0; i < finer; i++) {
                const s32 column = x * finer + finer / 2 + i;
                if (column < 0 || column >= s32(fine.width)) continue;
                Row down;
                for (u32 j = 0; j < Taps; j++) down[j] = mix(around[j], Curves[u32(i)]);
                for (s32 j = 0; j < finer; j++) {
                    const s32 row = y * finer + finer / 2 + j;
                    if (row < 0 || row >= s32(fine.height)) continue;
                    const Color color = mix(down, Curves[u32(j)]);
                    u8* texel = &fine.pixels[(size_t(row) * fine.width + size_t(column)) * Channels];
                    for (u32 c = 0; c < Channels; c++) {
                        const f32 middle = (least[c] + most[c]) / 2;
                        texel[c] = u8(std::clamp(middle + (color[c] - middle) * steep[c], least[c], most[c]) + 0.5f);
                    }
                }
            }
        }
    }
    return fine;
}
