// What lies over the game: fades, strips, the loading icon, text windows.
#include "GameCommands.h"
#include "GlobalInGameDatas_G.h"
#include "ScriptManager_G.h"
#include "SoundManager_Z.h"

namespace {

using namespace Words;

constexpr f32 FadeTime = 0.3f;

// Turns a function that needs the HUD into a console command. While GetInGameDatas returns null,
// Act isn't called and the result is that of Refuse.
template <void (*Act)(GlobalInGameDatas_G&)>
bool OnHud() {
    GlobalInGameDatas_G* hud = ScriptMgr().GetInGameDatas();
    if (hud) Act(*hud);
    return hud || Refuse("there is no HUD before CreatGlobalInGameDatas");
}

// Only a count of exactly 2 takes the duration from the script; with any other count it is
// FadeTime.
void StartFadeToBlack(GlobalInGameDatas_G& hud) { hud.StartFadeToBlack(Count() == 2 ? Value(1) : FadeTime); }
void StartFadeFromBlack(GlobalInGameDatas_G& hud) { hud.StartFadeFromBlack(FadeTime); }
void UnPauseFade(GlobalInGameDatas_G& hud) { hud.SetFadeHold(0); }

bool UnMuteSounds() {
    gData.SoundMgr->SetMuteState(0);
    return true;
}

// UnMuteSounds stands without OnHud, because it uses only the sound manager and doesn't depend on
// a HUD.
constexpr GameCommand Commands[] = {
    {"StartFadeToBlack", OnHud<StartFadeToBlack>},
    {"StartFadeFromBlack", OnHud<StartFadeFromBlack>},
    {"UnPauseFade", OnHud<UnPauseFade>},
    {"UnMuteSounds", UnMuteSounds},
};

} // namespace

void RegisterScreenCommands() { AddGameCommands<Commands>(); }
