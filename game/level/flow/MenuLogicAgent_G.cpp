/*
 * Carries the main menu from its activation to the start of a level. ActivateGame turns the
 * activation message into msg_open_menu for this same agent, and ReallyStartMenu answers it by
 * preparing the camera, light and music and opening the menu. LaunchGame closes the menus and
 * fades to black; the fade carries msg_launch_level to the level agent, which outlasts this level.
 */
#include "MenuLogicAgent_G.h"
#include "Camera_Z.h"
#include "Flags_G.h"
#include "GameLogicAgent_G.h"
#include "GameManager_Z.h"
#include "GlobalInGameDatas_G.h"
#include "LevelAgent_G.h"
#include "MenuManager_G.h"
#include "Message_G.h"
#include "MissionManager_G.h"
#include "MusicManager_G.h"
#include "PersoLight_G.h"
#include "Renderer_Z.h"
#include "ScriptManager_G.h"

void MenuLogicAgent_G::Init() {
    LogicAgent_G::Init();
    EnableKind(AgentKind::MenuLogic);
}

void MenuLogicAgent_G::ActivateGame() {
    constexpr f32 FirstPictureTime = 1.5f; // at the program's start, seconds until the first menu opens
    if (activated || !(Message(msg_restart_menu) || Message(msg_game_activated))) return;
    // Only reads consoleBoot here. ReallyStartMenu clears it through TakeConsoleBoot, and must
    // still find it set in order to leave the loading screen up.
    if (ScriptMgr().consoleBoot)
        SendTimed(msg_open_menu, this, FirstPictureTime);
    else
        Send(msg_open_menu, this);
}

void MenuLogicAgent_G::ReallyStartMenu() {
    constexpr f32 NearClip = 0.05f;
    const Game_Z* game = GetServedGame().Get();
    if (!game || !Message(msg_open_menu)) return;
    activated = true;
    if (const Node_Z* node = game->GetCameraNode(0).Get(); node && node->GetObject())
        static_cast<Camera_Z*>(node->GetObject())->SetNearClip(NearClip);
    PersoLight().GameActivated(GetServedGame());
    Missions().MenuActivated();
    gData.MainRdr->EnableEffectFlag(EffectFlag::MenuScene);
    // Otherwise the music of a cutscene would continue in the menu.
    if (MusicManager_G& music = MusicMgr(); music.IsPlayingRtcMusic()) music.SkipRtcMusic();
    PlayLevelMusic();
    SetUpBloom();
    if (!TakeConsoleBoot()) EndLoadingScreen(); // the first time, the language menu does this

    // The request holds for one opening: the exchange puts Main back, so the next start opens the
    // main menu unless another one is asked for.
    const MENU_TYPE menu = std::exchange(ScriptMgr().mainMenuActivation, MENU_TYPE::Main);
    if (MenuManager_G* menus = GetMenuManager()) menus->ActiveInGameMenu(0, menu, nullptr);
}

void MenuLogicAgent_G::LeaveMenus() {
    if (MenuManager_G* menus = GetMenuManager()) menus->DeactivateDatas();
    MusicMgr().SetMusicZone(MusicManager_G::NoMusic);
    gData.MainRdr->DisableEffectFlag(EffectFlag::MenuScene);
}

void MenuLogicAgent_G::LaunchGame(s32 level) {
    LevelAgent_G& next = LevelAgent();
    if (level >= 0) next.fadeAtActivation = next.fadeOnRegister = next.fadeAfterRtc = true;
    LeaveMenus();

    // A negative index stands for the level of the running game agent: with -1 and a game whose id
    // is 3, level 3 is launched.
    if (const GameLogicAgent_G* played = ScriptMgr().GetGameLogicAgent(); played && level < 0)
        level = gData.GameMgr->GetGameId(played->GetServedGame());
    if (GlobalInGameDatas_G* hud = Hud())
        hud->StartFadeToBlack(
            0, {.agent = Agent_ZHdl(next.GetHandle()), .message = msg_launch_level, .value = u32(level)});
}
