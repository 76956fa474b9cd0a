/// Functions that fade the whole screen, for callers that need no message at the end. They do nothing before there is a
/// HUD.
///
/// Whoever makes the screen black also fades it in again:
/// - with FadeIn;
/// - with the console line "StartFadeFromBlack", if queued lines have to run first;
/// - with a request to LevelAgent_G, such as `fadeAfterRtc`, if a new hero or a cutscene has to come first.
///
/// A level that starts and a menu that opens also fade in whatever was black before. Don't rely on anything else to do
/// so, because an author may want the screen to stay black. After 20 seconds, it is cleared in any case.
#pragma once

#include "NumberTypes.h"

constexpr f32 UsualFadeTime = 0.3f; ///< seconds
/// How long the black bars take to come or go, in seconds, and the height of each as a fraction of the screen's.
constexpr f32 CinemaStripTime = 0.3f, CinemaStripSize = 0.175f;

void FadeOut(f32 seconds);
inline void BlackOut() { FadeOut(0); }
void FadeIn(f32 seconds);
