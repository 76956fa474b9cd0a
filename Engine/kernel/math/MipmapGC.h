/// Computes how to blend the mipmaps of a picture so that the result looks like a Gaussian blur with a given radius. No
/// effect of the renderer uses this yet.
#pragma once

#include "NumberTypes.h"

struct MipmapGC {
    f32 weight;
    /// Draw the coarsest level over the next finer one, the result over the next, and so on. This is the opacity with
    /// which the level is drawn, in 1/128.
    s32 blend;
    /// Whether the level's pixels are at least 1 / `threshold` times as wide as those of the picture.
    bool isCoarse;
};
constexpr s32 MaxMipmapGC = 16;

/// Answers how many levels to use besides the first. 0 when the picture is too small for this, or the radius too small
/// or too large. `threshold`: only decides which levels count as coarse.
s32 Compute_MipmapedGaussConvol(MipmapGC (&levels)[MaxMipmapGC], s32 width, s32 height, f32 radius, f32 threshold);
