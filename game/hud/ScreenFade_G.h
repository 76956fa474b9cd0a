/// The fade over the picture of all players, for who needs no word of its end. Nothing happens before there is a HUD.
#pragma once

#include "NumberTypes.h"

constexpr f32 UsualFadeTime = 0.3f; ///< seconds
/// The cinema strips close in so many seconds, and each takes that share of the screen's height.
constexpr f32 CinemaStripTime = 0.3f, CinemaStripSize = 0.175f;

void FadeOut(f32 seconds);
inline void BlackOut() { FadeOut(0); }
void FadeIn(f32 seconds);
