// Commands for what is drawn over the scene: fades, black bars, the loading icon, text windows.
#include "GameCommands.h"
#include "Game_Z.h"
#include "GlobalInGameDatas_G.h"
#include "InGamePlayer_G.h"
#include "LoadingDraw_C.h"
#include "LogicAgent_G.h"
#include "Player_G.h"
#include "ScreenFade_G.h"
#include "ScriptManager_G.h"
#include "SoundManager_Z.h"

namespace {

using namespace Words;
using Screen = GlobalInGameDatas_G;

template <void (*Act)(Screen&)>
bool OnHud() {
    Screen* hud = Hud();
    if (hud) Act(*hud);
    return hud || Refuse("there is no HUD before CreatGlobalInGameDatas");
}

void StartFadeToBlack(Screen& hud) { hud.StartFadeToBlack(Count() == 2 ? Value(1) : UsualFadeTime); }
void StartFadeFromBlack(Screen& hud) { hud.StartFadeFromBlack(UsualFadeTime); }
void KillFade(Screen& hud) { hud.DisableFade(true); }
void SetBlackScreen(Screen& hud) { hud.SetBlackScreen(); }
void Block(Screen& hud) { hud.SetBlockFader(true); }
void StartSTRIP(Screen& hud) { hud.StartStripOn(CinemaStripTime, CinemaStripSize); }

/// Removes the black bars at once, unless they are already sliding away.
void EndSTRIP(Screen& hud) {
    if (hud.GetStripState() != STRIP::Disappearing) hud.StartStripOff(0, CinemaStripSize);
}

void UnPauseFade(Screen& hud) {
    if (!hud.IsFaderBlocked()) hud.SetFadeHold(0);
}

/// Stops the fade where it is. If the line names a world, the fade continues when the logic agent of that world's game
/// gets msg_unblock_fader.
bool BlocFader() {
    if (!Has(1)) return OnHud<Block>();
    const Game_Z* game = Game(1);
    LogicAgent_G* logic = game ? ScriptMgr().GetLogicAgent(Game_ZHdl(game->GetHandle())) : nullptr;
    if (!logic) return game != nullptr;
    logic->ActivateBehavior(&LogicAgent_G::BlockedFaderBhv);
    return OnHud<Block>();
}

bool UnMuteSounds() {
    gData.SoundMgr->SetMuteState(0);
    return true;
}

bool SetLoadingDraw() {
    LoadingDraw().StopAnimLoading(!IsExactly(1, "OFF"));
    return true;
}

bool PauseConsole() {
    Is(1, "ON") ? gData.Cons->EnableFlag(ConsoleFlag::WaitPause) : gData.Cons->Release(ConsoleFlag::WaitPause);
    return true;
}

// ---- Arrows, texts and tutorials. AddTextInfos and StartTUTORIAL open a menu; while it is open, no queued line runs.

bool Show3DArrow() {
    for (s32 slot = 0; slot < ScriptMgr().GetNbPlayer(); ++slot)
        if (const Player_G* player = MainPlayer(slot); player && player->GetPlayerHud())
            player->GetPlayerHud()->ShowFlecheInt(Is(1, "ON"), true);
    return true;
}

bool UpdateInterfaceToBeDraw() {
    ScriptMgr().UpdateInterfaceToBeDrawn();
    return true;
}

void AddInGameTextInfos(Screen& hud) {
    if (MainPlayer()) hud.AddInGameTextInfos(Int(1), Real(2), Is(3, "ASIDE"));
}

bool AddTextInfos() {
    if (!ScriptMgr().IsPaused() && MainPlayer()) Player_G::AddTextInfos(Int(2));
    return true;
}

bool StartTUTORIAL() {
    const MenuParams params = {.about = Int(1)};
    if (Player_G* player = MainPlayer()) player->CallMenuPause(MENU_TYPE::Tutorial, &params);
    return true;
}

constexpr GameCommand ScreenCommands[] = {
    {"StartFadeToBlack", OnHud<StartFadeToBlack>},
    {"StartFadeFromBlack", OnHud<StartFadeFromBlack>},
    {"KillFade", OnHud<KillFade>},
    {"SetBlackScreen", OnHud<SetBlackScreen>},
    {"BlocFader", BlocFader, "[world]"},
    {"UnPauseFade", OnHud<UnPauseFade>},
    {"StartSTRIP", OnHud<StartSTRIP>},
    {"EndSTRIP", OnHud<EndSTRIP>},
    {"UnMuteSounds", UnMuteSounds},
    {"SetLoadingDraw", SetLoadingDraw, "ON|OFF"},
    {"PauseConsole", PauseConsole, "ON|OFF"},
    {"Show3DArrow", Show3DArrow, "ON|OFF"},
    {"UpdateInterfaceToBeDraw", UpdateInterfaceToBeDraw},
    {"AddInGameTextInfos", OnHud<AddInGameTextInfos>, "text seconds [ASIDE]"},
    {"AddTextInfos", AddTextInfos, "number text"},
    {"StartTUTORIAL", StartTUTORIAL, "mission"},
};

} // namespace

void RegisterScreenCommands() { AddGameCommands<ScreenCommands>(); }
