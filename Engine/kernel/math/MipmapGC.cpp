#include "MipmapGC.h"
#include "Numbers_Z.h"

constexpr s32 MaxKernel = 128;
constexpr s32 SmallestLevel = 8; ///< pixels of the shorter side

s32 Compute_MipmapedGaussConvol(MipmapGC (&levels)[MaxMipmapGC], s32 width, s32 height, f32 radius, f32 threshold) {
    // The weights of the blur: one half of a Gaussian curve, from its middle outwards.
    f32 sigma = 0.25f * (radius + 1.0f);
    s32 kernelSize = TruncToS32(std::ceil(4.0f * sigma));
    if (kernelSize < 2 || kernelSize > MaxKernel) return 0;
    f32 kernel[MaxKernel];
    f32 sum = 0.0f;
    for (s32 k = 0; k < kernelSize; ++k) sum += kernel[k] = std::exp(-f32(k * k) / (2.0f * sigma * sigma));

    s32 coarsest = 0;
    while (Min(width, height) >> (coarsest + 1) >= SmallestLevel) ++coarsest;
    if (coarsest == 0 || coarsest >= MaxMipmapGC) return 0;

    // Give each mipmap level a weight, so that all levels together look like the blur. For this, a stack of boxes
    // approximates the curve. Each level is a box as wide as one of its pixels, and its weight is the area of the box.
    f32 reached[MaxMipmapGC + 1]; // weight of a level and all coarser ones
    reached[coarsest + 1] = 0.0f;
    f32 before = 0.0f;
    for (s32 l = coarsest; l >= 0; --l) {
        s32 pixel = 1 << l;
        s32 from = Min(pixel / 2, kernelSize), to = Min(pixel, kernelSize);
        f32 average = 0.0f;
        for (s32 k = from; k < to; ++k) average += kernel[k] / sum;
        if (to > from) average /= f32(to - from);
        levels[l].weight = (average - before) * f32(pixel);
        levels[l].isCoarse = threshold >= 1.0f / f32(pixel);
        reached[l] = reached[l + 1] + levels[l].weight;
        before = average;
    }

    // Leave out levels that couldn't be seen.
    s32 used = coarsest;
    levels[0].blend = TruncToS32(128.0f * reached[0]);
    for (s32 l = coarsest; l > 0; --l) {
        bool empty = reached[l] == 0.0f || reached[l - 1] == 0.0f;
        s32 blend = empty ? 0 : TruncToS32(128.0f * reached[l] / reached[l - 1]);
        if (blend)
            levels[l].blend = blend;
        else
            used = l - 1;
    }
    return used;
}
