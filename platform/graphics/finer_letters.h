/// Letters are stored for a television: a texel for each of its 640 x 480 pixels. On a larger picture their outlines
/// would be blurred stairs.
#pragma once

#include "video_output.h"

/// So many texels for each, in both directions.
inline constexpr u32 FinerTexels = 4;
/// Outlines run smoothly between the texels, and are sharp. Soft shades stay soft.
Picture refineLetters(const Picture& coarse);
