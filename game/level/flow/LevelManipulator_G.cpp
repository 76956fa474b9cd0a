/*
 * Each watcher here keeps a timer, flag or pointer between frames and acts when the state it
 * observes has lasted too long or has just ended. Update runs the checks on movies, fades, black
 * bars and loading even in a pause, while the matrix check and the setbacks wait until the scripts
 * run again. MovieStarted and AwaitLevel leave work that later updates settle. A level that fails
 * moves from awaited to failed, where TakeFailedLevel collects it.
 */
#include "LevelManipulator_G.h"
#include "Console_Z.h"
#include "GameManager_Z.h"
#include "GlobalInGameDatas_G.h"
#include "LevelAgent_G.h"
#include "LevelData_G.h"
#include "Log_Z.h"
#include "LogicAgent_G.h"
#include "Mat4x4Buffer_Z.h"
#include "MenuManager_G.h"
#include "Movie_Z.h"
#include "Player_G.h"
#include "ProgramControl_Z.h"
#include "RtcScriptAgent_G.h"
#include "ScreenFade_G.h"
#include "ScriptManager_G.h"
#include "SoundManager_Z.h"
#include <algorithm>

constexpr f32 LongestCover = 20; ///< the most seconds for which a fade or the black bars may hold the game

static void HideLevel(bool hide) {
    const Game_Z* game = gData.GameMgr->GetGame(0);
    if (World_Z* world = game ? game->GetWorld().Get() : nullptr) world->HideScene(hide);
}

LevelManipulator_G& LevelManipulator_G::Get() { return LevelAgent().GetLevelManipulator(); }

void LevelManipulator_G::Update(f32 dt) {
    SettleMovie();
    WatchFade(dt);
    WatchStrips(dt);
    WatchLoading();
    if (ScriptMgr().IsPaused()) return;
    WatchMatrices(dt);
    UpdateDifficulty(dt);
}

void LevelManipulator_G::Reset() {
    channels = {};
    unpauseAfterMovie = false;
}

void LevelManipulator_G::MovieStarted(bool pause) {
    // Set here as well as in SettleMovie, so that a movie which ends before the next update still
    // gets its cleanup.
    movieSeen = true;
    if (MenuManager_G* menus = MenuManager_G::OfFirstGame()) menus->MovieStarted();
    if (!pause) return;
    unpauseAfterMovie = true;
    ProgramPause();
    HideLevel(true);
}

void LevelManipulator_G::SettleMovie() {
    if (gData.MovieMgr->IsPlaying()) {
        movieSeen = true;
        return;
    }
    MenuManager_G* menus = MenuManager_G::OfFirstGame();
    if (std::exchange(movieSeen, false)) {
        LogicAgent_G::SetPace();
        if (menus) menus->MovieEnded();
        HideLevel(false);
        LogicAgent_G::PlayLevelMusic();
    }
    // The exchange comes first, so the flag is cleared even if a menu holds the level; the pause
    // then stays.
    if (std::exchange(unpauseAfterMovie, false) && (!menus || !menus->HoldsLevel())) ProgramUnPause();
}

void LevelManipulator_G::WatchFade(f32 dt) {
    GlobalInGameDatas_G* hud = Hud();
    const bool fades = hud && hud->GetFadeState() != FADE::None && !gData.MovieMgr->IsPlaying();
    // Only an unbroken fade counts: after 15 seconds, one frame without a fade or with a movie
    // starts the count again at 0. A time above 0 also implies that hud isn't null.
    fadeTime = fades ? fadeTime + dt : 0;
    if (fadeTime > LongestCover) hud->DisableFade(true);
}

/// Removes the black bars if a cutscene has left them behind: the hero can't act while they are there.
void LevelManipulator_G::WatchStrips(f32 dt) {
    GlobalInGameDatas_G* hud = Hud();
    const bool wait = hud && hud->GetStripState() == STRIP::InPlace && !RtcScriptAgent_G::IsPlayingRtc;
    // A script pause sets the count back to 0 rather than holding it.
    stripTime = wait && !ScriptMgr().IsPaused() ? stripTime + dt : 0;
    if (stripTime > LongestCover) hud->StartStripOff(CinemaStripTime, CinemaStripSize);
}

/// Whether the level has its world and its hero. Without them, the player could neither play nor open a menu to leave.
static bool IsPlayable(const LevelData_G& level) {
    const Game_Z* game = gData.GameMgr->GetGame(0);
    const World_Z* world = game ? game->GetWorld().Get() : nullptr;
    return world && world->GetRoot().IsValid() && (level.MenuLevel || MainPlayer());
}

void LevelManipulator_G::WatchLoading() {
    if (awaited && IsPlayable(*awaited)) awaited = nullptr;
    const bool mayStillCome = gData.Cons->NbPushedCommand() > 0 || gData.Cons->IsFlagEnable(ConsoleFlag::Wait);
    // While commands are queued or the console waits, the level may still arrive. Once the level
    // agent reports the level as set, queued commands no longer delay the verdict.
    if (!awaited || (mayStillCome && !LevelAgent().IsLevelSet())) return;

    failed = std::exchange(awaited, nullptr);
    LogLine("Level %s can't be loaded", failed->LevelName.Get());
    gData.SoundMgr->SetMuteState(0);
    // A menu level that failed isn't tried again through BackToMenu; it goes straight to the disc
    // error, as does any level when the disc has no menu.
    if (!failed->MenuLevel && LevelAgent().BackToMenu()) return;
    String_Z<64> file;
    file.Sprintf("WORLD/%s.DGC", failed->BigFileName.Get());
    FatalDiscError(file);
}

/// Removes unused nodes when few matrices are left: a node keeps its matrix until it is removed.
void LevelManipulator_G::WatchMatrices(f32 dt) {
    constexpr f32 Interval = 30;
    constexpr s32 FewMatrices = 1500;
    timeSinceCollection += dt;
    if (timeSinceCollection <= Interval || gData.Cons->NbPushedCommand() > 0) return;
    CacheState_Z matrices;
    gData.MatrixBuffer->GetState(matrices);
    // With 8000 matrices in total, 6700 used leave 1300 and trigger the command, but 6400 used
    // leave 1600 and don't. In the second case the timer isn't reset, so the check goes on in the
    // following frames.
    if (matrices.total - matrices.used >= FewMatrices) return;
    PushLine("CheckHandles");
    timeSinceCollection = 0;
}

void LevelManipulator_G::AddNewDifficultyEvent(Setback type, f32 value, f32 seconds) {
    const auto slot = std::ranges::find(events, 0.0f, &DifficultyEvent::value);
    if (slot != events.end() && size_t(type) < NbChannels) *slot = {seconds, value, type};
}

void LevelManipulator_G::UpdateDifficulty(f32 dt) {
    constexpr f32 Rate = 1.01f;
    std::array<f32, NbChannels> sums = {};
    for (DifficultyEvent& event : events) {
        event.timeLeft -= dt;
        // An expired event is cleared before it is added, so it frees its slot and counts 0:
        // values 1 and 0.5 of one type sum to 1.5, then to 0.5 once the first runs out.
        if (event.timeLeft < 0) event = {};
        sums[size_t(event.type)] += event.value;
    }
    for (size_t i = 0; i < NbChannels; ++i) channels[i] = FastSmooth(channels[i], sums[i], Rate, dt);
}
