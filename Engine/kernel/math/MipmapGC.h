/// Computes how to blend the mipmaps of a picture so that the result looks like a Gaussian blur with a given radius.
/// Meant for effects with such a radius; this renderer has none.
#pragma once

#include "NumberTypes.h"

struct MipmapGC {
    f32 weight;
    s32 blend;     ///< how strongly this level and the coarser ones cover the next finer one, in 1/128
    bool isCoarse; ///< whether one of its pixels is as wide as 1 / `threshold` pixels of the picture, or wider
};
constexpr s32 MaxMipmapGC = 16;

/// Answers how many levels to use besides the first. 0 when the picture is too small for this, or the radius too small
/// or too large.
s32 Compute_MipmapedGaussConvol(MipmapGC (&levels)[MaxMipmapGC], s32 width, s32 height, f32 radius, f32 threshold);
