/// Computes how to blend the mipmaps of a picture so that the result looks like a Gaussian blur with a given radius. No
/// effect of the renderer uses this yet.
#pragma once

#include "NumberTypes.h"

struct MipmapGC {
    f32 weight;
    /// The opacity with which this level is drawn over the next finer one, in 1/128. Begin with the coarsest level, and
    /// draw each result over the next level.
    s32 blend;
    /// Whether the level counts as coarse; see `threshold` below.
    bool isCoarse;
};
constexpr s32 MaxMipmapGC = 16;

/// Answers how many levels to use besides the first. 0 when the picture is too small for this, or the radius too small
/// or too large.
/// `threshold`: a level counts as coarse if its width is at most this fraction of the picture's. Nothing else depends
/// on it.
s32 Compute_MipmapedGaussConvol(MipmapGC (&levels)[MaxMipmapGC], s32 width, s32 height, f32 radius, f32 threshold);
