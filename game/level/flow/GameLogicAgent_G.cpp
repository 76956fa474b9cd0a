/*
 * Starts what belongs to a level when its game is activated, and handles its pause, reset and
 * removal. ActivateGame turns messages into calls of LogicAgentRemoved and Activated. Activated
 * brings up the missions, the HUD, the players and the creatures in a fixed order, between
 * StartGameActivation and EndGameActivation. PauseGame and StopPauseGame form a pair: the second
 * brings back the interface, the sound and the running program that the first has stopped.
 */
#include "GameLogicAgent_G.h"
#include "CharsData_G.h"
#include "Console_Z.h"
#include "Flags_G.h"
#include "GameManager_Z.h"
#include "GlobalInGameDatas_G.h"
#include "LevelAgent_G.h"
#include "Log_Z.h"
#include "MenuManager_G.h"
#include "Message_G.h"
#include "MissionManager_G.h"
#include "MissionVolumeAgent_G.h"
#include "PaddleChecker_G.h"
#include "PersoLight_G.h"
#include "Player_G.h"
#include "ProgramControl_Z.h"
#include "Renderer_Z.h"
#include "RtcScriptAgent_G.h"
#include "ScriptManager_G.h"
#include "SoundManager_Z.h"

/// Logs characters that were placed in the level as scenery. The game itself puts the hero into the level.
static void ReportStrayHeroes(const World_Z& world) {
    const Player_G* player = MainPlayer();
    NodeArray figures;
    world.GetNodesByObjectType(figures, LOD_Z);
    for (const Node_ZHdl& node : figures) {
        const CharsData_G* character =
            ScriptMgr().GetCharacter(ScriptMgr().GetIdCharacter(node.Get()->GetObject()->GetName()));
        if (character && player && node != player->GetNode())
            LogLine("Perso posé dans la map comme d'hab -> %s", character->CharName.Get());
    }
}

// If the served game is gone, the loop ends before its first turn, and slots that hold no Player_G
// are skipped. Callers needn't test for either.
template <class Act>
void GameLogicAgent_G::ForEachPlayer(Act act) const {
    const Game_Z* game = GetServedGame().Get();
    for (s32 slot = 0; game && slot < game->GetNbPlayers(); ++slot)
        if (Player_G* player = AgentCast<Player_G>(game->GetPlayer(slot).Get())) act(*player);
}

void GameLogicAgent_G::Init() {
    LogicAgent_G::Init();
    EnableKind(AgentKind::GameLogic);
    if (TakeConsoleBoot()) PaddleChecker().SetBasicInputs(); // no menu has assigned the pads yet
}

void GameLogicAgent_G::ActivateGame() {
    // If the messages for both activation and deactivation have arrived, react to the activation last.
    const bool isActive = GetServedGame().IsValid() && GetServedGame().Get()->IsActive();
    const bool wasActivated = Message(msg_game_activated);
    if (Message(msg_game_deactivated)) {
        activated = false;
        LogicAgentRemoved();
    }
    // The message alone isn't enough, because the game may have stopped being active since.
    // Activated also relies on this test: it uses the served game without checking the handle.
    if (wasActivated && isActive) Activated();
}

void GameLogicAgent_G::Activated() {
    MissionManager_G& missions = Missions();
    GlobalInGameDatas_G* hud = Hud();
    Game_Z& game = *GetServedGame().Get();
    activated = true;
    SetPace();
    // The report knows only the main player, so with two players it would list the second one's
    // figure as scenery.
    if (ScriptMgr().GetNbPlayer() < 2 && game.GetWorld().IsValid()) ReportStrayHeroes(*game.GetWorld().Get());

    // The level and its missions.
    missions.StartGameActivation();
    EndLoadingScreen();
    MissionVolumeAgent_G::InitAllVolumes();
    PersoLight().GameActivated(GetServedGame());
    LevelAgent().GameActivated();
    missions.GameActivated();
    // These console lines were held back until the level was ready. PushAll empties them, so a
    // later activation doesn't run them again.
    LevelAgent().afterActivation.PushAll();

    // The music, the bloom and the HUD.
    PlayLevelMusic();
    SetUpBloom();
    if (hud) hud->GameActivated();

    // By default, the next level starts with the first character, at its usual place.
    if (const CharsData_G* first = ScriptMgr().GetCharacter(0)) LevelAgent().characterName.StrCpy(first->CharName);
    // WakeAt fills this text for a saved game that continues. Left in place, it would carry over
    // to the next level.
    Game_Z::m_AddStartBaseName[0] = 0;

    // The players and the creatures.
    if (std::exchange(playersToActivate, false)) ForEachPlayer([](Player_G& player) { player.ActivateGame(); });
    if (hud) hud->StopSepiaFilter(0, 0);
    for (Creatures_G* creature : Creatures_G::instances)
        if (creature->HasFlag(AgentFlag::KeptBySuspend) && !creature->HasFlag(AgentFlag::StaysSuspended))
            creature->Restore();
    companion = game.CreateAgentForSystemObject(Name_Z("F_MAVIRON_RTC"), Name_Z("MavironAgent"), NodeFlag::Collides);

    missions.EndGameActivation();
    PushLine("UnMuteSounds");
}

void GameLogicAgent_G::LogicAgentRemoved() {
    Reset();
    // Deleting the companion needs the game. The handle is cleared below in either case, so
    // GetMavironAgentHdl doesn't hand out an old agent.
    if (Game_Z* game = GetServedGame().Get(); game && companion.IsValid()) game->DeleteAgentOfSystemObject(companion);
    companion = {};
}

void GameLogicAgent_G::GameReseted() {
    if (!Message(msg_game_reset)) return;
    ScriptMgr().SetLevelObjectsFromSave();
    Missions().GameReseted();
}

// ---- The pause

bool GameLogicAgent_G::PauseGame(MENU_TYPE menu, const MenuParams* params) {
    gData.MainRdr->DisableEffectFlag(EffectFlag::ScreenDistortion);
    HideIngameDatas(true);
    // In these three menus the music stops too. In others it plays on, while one-shot sounds and
    // loops are muted everywhere.
    const bool isSilent = menu == MENU_TYPE::Pause || menu == MENU_TYPE::Infos || menu == MENU_TYPE::SplashScreen;
    gData.SoundMgr->SetMuteState(MuteMask::OneShots | MuteMask::Loops | (isSilent ? u32(MuteMask::Music) : 0));
    gData.SoundMgr->StopStreamSound(nullptr);
    ProgramPause();
    if (MenuManager_G* menus = GetMenuManager()) menus->ActiveInGameMenu(BaseInGameDatas_G::FullScreen, menu, params);
    return true;
}

bool GameLogicAgent_G::StopPauseGame() {
    ForEachPlayer([](Player_G& player) { player.LatchButtons(); });
    // During a cutscene that isn't interactive the interface must stay hidden, even though the
    // pause is over.
    if (!RtcScriptAgent_G::IsPlayingANonInteractiveRtc()) HideIngameDatas(false);
    if (MenuManager_G* menus = GetMenuManager()) menus->DeactivateDatas();
    // 0 lifts every mute, so it doesn't matter here which menu was open or whether it silenced the
    // music.
    gData.SoundMgr->SetMuteState(0);
    PlayLevelMusic();
    ProgramUnPause();
    return true;
}

void GameLogicAgent_G::HideIngameDatas(bool hide) {
    ForEachPlayer([&](Player_G& player) { hide ? player.HidePlayerInterface() : player.ShowPlayerInterface(); });
}

void GameLogicAgent_G::StopPauseGameBhv() {
    if (!Message(msg_to_menu)) return;
    // End the pause before passing the message on, so that the program runs again when the level
    // agent reacts to it.
    StopPauseGame();
    Send(msg_to_menu, &LevelAgent(), f32(gData.GameMgr->GetGameId(GetServedGame())));
    // This behaviour runs on demand. It switches itself off after one message and must be
    // activated again for the next.
    DeactivateBehavior(&GameLogicAgent_G::StopPauseGameBhv);
}
