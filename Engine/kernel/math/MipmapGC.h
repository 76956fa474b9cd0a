/// Blurring by blending the levels of a picture pyramid: how much of each level comes close to a Gaussian blur.
/// It is for effects that blur by a given radius; those of this renderer don't ask for one.
#pragma once

#include "NumberTypes.h"

struct MipmapGC {
    f32 weight;
    s32 blend;     ///< of this level over the coarser ones, in 1/128
    bool isCoarse; ///< enough for the threshold asked for
};
constexpr s32 MaxMipmapGC = 16;

/// The number of levels to use below the first; 0 when the picture is too small or the radius out of reach.
s32 Compute_MipmapedGaussConvol(MipmapGC (&levels)[MaxMipmapGC], s32 width, s32 height, f32 radius, f32 threshold);
