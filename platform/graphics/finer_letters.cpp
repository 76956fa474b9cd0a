#include "finer_letters.h"

#include <algorithm>
#include <array>
#include <cstring>

namespace {

constexpr u32 Channels = 4, Taps = 4;
using Weights = std::array<f32, Taps>;
using Bytes = std::array<u8, Channels>;
using Neighbours = std::array<Bytes, Taps * Taps>; // row by row

// Each finer texel between the middle two of four texels in a line is a weighted sum of the four (cubic interpolation).
// Answers the weights, one set for each finer texel.
constexpr std::array<Weights, FinerTexels> curves() {
    std::array<Weights, FinerTexels> all = {};
    for (u32 i = 0; i < FinerTexels; i++) {
        const f32 t = (f32(i) + 0.5f) / FinerTexels, u = 1 - t;
        all[i] = {-t * u * u / 2, (1 - t * t * (5 - 3 * t) / 2), (1 - u * u * (5 - 3 * u) / 2), -u * t * t / 2};
    }
    return all;
}
constexpr std::array<Weights, FinerTexels> Curves = curves();

// The factor by which the differences among 4 x 4 texels are increased, to sharpen outlines. `contrast`: the largest of
// these differences. When it is small, the factor is 1, so that soft shades stay soft.
f32 steepness(f32 contrast) {
    constexpr f32 Soft = 50, Hard = 130, Most = 4;
    return 1 + (Most - 1) * std::clamp((contrast - Soft) / (Hard - Soft), 0.0f, 1.0f);
}

using Square = std::array<Bytes, FinerTexels * FinerTexels>;

// Computes one channel of the square between the centres of the four inner texels.
void refineChannel(const Neighbours& texels, u32 channel, Square& square) {
    f32 values[Taps * Taps], least = 255, most = 0;
    for (u32 i = 0; i < Taps * Taps; i++) {
        values[i] = texels[i][channel];
        least = std::min(least, values[i]);
        most = std::max(most, values[i]);
    }
    if (least == most) {
        for (Bytes& fine : square) fine[channel] = u8(least);
        return;
    }
    const f32 middle = (least + most) / 2, steep = steepness(most - least);
    const auto mix = [](const f32* from, u32 stride, const Weights& by) {
        return from[0] * by[0] + from[stride] * by[1] + from[2 * stride] * by[2] + from[3 * stride] * by[3];
    };
    f32 rows[Taps * FinerTexels];
    for (u32 i = 0; i < Taps * FinerTexels; i++)
        rows[i] = mix(&values[i / FinerTexels * Taps], 1, Curves[i % FinerTexels]);
    for (u32 i = 0; i < FinerTexels * FinerTexels; i++) {
        const f32 value = mix(&rows[i % FinerTexels], FinerTexels, Curves[i / FinerTexels]);
        square[i][channel] = u8(std::clamp(middle + (value - middle) * steep, least, most) + 0.5f);
    }
}

} // namespace

Picture refineLetters(const Picture& coarse) {
    constexpr s32 Finer = FinerTexels;
    const s32 width = s32(coarse.width), height = s32(coarse.height);
    Picture fine = {coarse.width * FinerTexels, coarse.height * FinerTexels, {}};
    fine.pixels.resize(coarse.pixels.size() * FinerTexels * FinerTexels);

    // The squares at the edges are partly outside the picture.
    for (s32 y = -1; y < height; y++) {
        for (s32 x = -1; x < width; x++) {
            Neighbours texels;
            for (s32 i = 0; i < s32(texels.size()); i++) {
                const s32 column = std::clamp(x + i % s32(Taps) - 1, 0, width - 1);
                const s32 row = std::clamp(y + i / s32(Taps) - 1, 0, height - 1);
                std::memcpy(&texels[u32(i)], coarse.At(u32(column), u32(row)), sizeof(Bytes));
            }
            Square square;
            if (std::ranges::count(texels, texels[0]) == s32(texels.size())) {
                square.fill(texels[0]);
            } else {
                for (u32 channel = 0; channel < Channels; channel++) refineChannel(texels, channel, square);
            }
            const s32 left = x * Finer + Finer / 2, top = y * Finer + Finer / 2;
            const s32 first = std::max(-left, 0), count = std::min(Finer, s32(fine.width) - left) - first;
            for (s32 row = std::max(top, 0); row < std::min(top + Finer, s32(fine.height)); row++) {
                std::memcpy(&fine.pixels[(size_t(row) * fine.width + size_t(left + first)) * Channels],
                            &square[size_t((row - top) * Finer + first)], size_t(count) * sizeof(Bytes));
            }
        }
    }
    return fine;
}
