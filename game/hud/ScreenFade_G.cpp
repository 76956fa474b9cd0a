#include "ScreenFade_G.h"
#include "GlobalInGameDatas_G.h"
#include "ScriptManager_G.h"

void FadeOut(f32 seconds) {
    if (GlobalInGameDatas_G* hud = ScriptMgr().GetInGameDatas()) hud->StartFadeToBlack(seconds);
}

void FadeIn(f32 seconds) {
    if (GlobalInGameDatas_G* hud = ScriptMgr().GetInGameDatas()) hud->StartFadeFromBlack(seconds);
}
