/*
 * Both fades only look up the HUD and hand it the duration.
 */
#include "ScreenFade_G.h"
#include "GlobalInGameDatas_G.h"

void FadeOut(f32 seconds) {
    if (GlobalInGameDatas_G* hud = Hud()) hud->StartFadeToBlack(seconds);
}

void FadeIn(f32 seconds) {
    if (GlobalInGameDatas_G* hud = Hud()) hud->StartFadeFromBlack(seconds);
}
