/// Makes finer textures for letters. Letters are stored for a television, with one texel for each of its 640 x 480
/// pixels. On a larger frame, their outlines would look like blurred stairs.
#pragma once

#include "video_output.h"

/// Each texel becomes a square with this many finer ones along each side.
inline constexpr u32 FinerTexels = 4;
/// Answers the picture with finer texels. Outlines become smooth and sharp; soft shades stay soft.
Picture refineLetters(const Picture& coarse);
