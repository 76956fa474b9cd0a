/*
 * Ties the game's messages to the HUD, the renderer and the music. Init creates the menu manager,
 * and MarkHandles passes its handle on to the class manager. ActivateGame is the shared reaction
 * to activation and deactivation, while BlockedFaderBhv waits for one message and then switches
 * itself off. The static helpers work on shared services and not on the state of one agent.
 */
#include "LogicAgent_G.h"
#include "ClassManager_Z.h"
#include "Console_Z.h"
#include "DVXGameMgr_G.h"
#include "GlobalInGameDatas_G.h"
#include "LevelData_G.h"
#include "LoadingDraw_C.h"
#include "MaterialAnim_Z.h"
#include "MenuManager_G.h"
#include "Message_G.h"
#include "MusicManager_G.h"
#include "Renderer_Z.h"
#include "RtcScriptAgent_G.h"
#include "ScreenFade_G.h"
#include "ScriptManager_G.h"
#include "SystemDatas_Z.h"

void LogicAgent_G::Init() {
    Agent_Z::Init();
    menuManager = Handle_Z<MenuManager_G>(gData.ClassMgr->NewObject("MenuManager_G"));
    if (MenuManager_G* menus = GetMenuManager()) {
        menus->SetOwner(LogicAgent_GHdl(GetHandle()));
        menus->InitAfterSharedLoad();
    }
}

bool LogicAgent_G::MarkHandles() {
    if (!Agent_Z::MarkHandles()) return false;
    gData.ClassMgr->MarkHandles(menuManager);
    return true;
}

void LogicAgent_G::SetGame(const Game_ZHdl& game) {
    servedGame = game;
    if (GlobalInGameDatas_G* hud = Hud()) hud->InitInGame3D();
}

MenuManager_G* LogicAgent_G::GetMenuManager() const { return menuManager.Get(); }

void LogicAgent_G::ActivateGame() {
    // Deactivation is handled first and doesn't need a HUD. If both messages are there, the old
    // game is left before the new one is shown.
    if (Message(msg_game_deactivated)) {
        LogicAgentRemoved();
        gData.MainRdr->DisableEffectFlag(EffectFlag::DepthOfField);
    }
    GlobalInGameDatas_G* hud = Hud();
    if (!hud || !Message(msg_game_activated)) return;
    hud->StopSepiaFilter(0, 0);
    if (!RtcScriptAgent_G::IsPlayingRtc) hud->StartFadeFromBlack(UsualFadeTime);
}

void LogicAgent_G::BlockedFaderBhv() {
    if (!Message(msg_unblock_fader)) return;
    if (GlobalInGameDatas_G* hud = Hud()) hud->SetBlockFader(false);
    DeactivateBehavior(&LogicAgent_G::BlockedFaderBhv);
}

void LogicAgent_G::PlayLevelMusic() {
    if (const LevelData_G* level = CurrentLevel()) MusicMgr().SetMusicZone(level->GetMusicId());
}

// This queues a console command, so the new speed applies only when the console gets to that line.
void LogicAgent_G::SetPace() { PushLine("SetTimeFactor %s", Profile().IsCheatActive(Cheat::InAHurry) ? "1.5" : "1"); }

void LogicAgent_G::SetUpBloom() {
    constexpr f32 Threshold = 0.35f;
    Material_Z* bloom = gData.SystemDatas->GetBloomMaterial().Get();
    if (!bloom) return;
    const MaterialAnim_Z* wish = gData.SystemDatas->GetMaterialByName(Name_Z("BLOOM")).Get();
    const Material_Z* own = wish ? wish->GetMaterial().Get() : nullptr;
    // Without a BLOOM material, the diffuse colour is 0.35 in each channel and the opacity is 1,
    // so the effect is on. A BLOOM material with opacity 0 switches it off below.
    bloom->SetDiffuse(own ? own->GetDiffuse() : VEC3F_ONE * Threshold);
    bloom->SetOpacity(own ? own->GetOpacity() : 1);
    if (bloom->GetOpacity() > 0)
        gData.MainRdr->EnableEffectFlag(EffectFlag::Bloom);
    else
        gData.MainRdr->DisableEffectFlag(EffectFlag::Bloom);
}

void LogicAgent_G::EndLoadingScreen() {
    ScriptMgr().RemoveAllMaterialLib(MaterialLib::Loading, false);
    LoadingDraw().EndDrawLoadingBitmap();
}

bool LogicAgent_G::TakeConsoleBoot() { return std::exchange(ScriptMgr().consoleBoot, false); }
