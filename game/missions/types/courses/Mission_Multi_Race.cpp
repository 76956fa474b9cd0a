/*
 * Takes a raft race through its phases. Update moves it from Gathering to CountingDown once nobody
 * lacks a pad, and to Racing when the time has run out; an end volume then makes it Over. The
 * rafts are locked from the set-up until Racing begins, and again at the finish. The ranks are
 * worked out anew in each racing frame, and the last ones, with the winner put first, stay for the
 * menu. A restart takes two steps: RestartMission asks for a reset of the level, and GameReseted
 * then restarts the mission.
 */
#include "Mission_Multi_Race.h"
#include "Console_Z.h"
#include "EndMissionVolumeAgent_G.h"
#include "GameManager_Z.h"
#include "Game_Z.h"
#include "GlobalInGameDatas_G.h"
#include "InGamePlayer_G.h"
#include "InputPlatForm_Z.h"
#include "MissionNeeds_G.h"
#include "MissionVolumeAgent_G.h"
#include "PaddleChecker_G.h"
#include "Phrase.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "ScriptManager_G.h"
#include "V_RAFT.h"
#include <algorithm>

namespace {

/// Shows a text in the player's part of the screen, for this frame.
void Tell(const Player_G& player, const char* word) {
    InGamePlayer_G* hud = player.GetPlayerHud();
    if (!hud || player.IsIAControlled()) return;
    hud->context.text.StrCpy(word);
    hud->context.needToBeDrawn = true;
}

/// Shows the request to the first player who has no pad. False when everybody has one.
bool AskWhoIsMissing(Phrase request) {
    const s32 asked = PaddleChecker().GetWhoIsAsked();
    const Player_G* player = MainPlayer(asked);
    if (!player) return false;
    String_Z<192> text;
    FormatText(text.Get(), text.Capacity(), Say(request), player->namePerso());
    if (GlobalInGameDatas_G* hud = Hud()) hud->AnnounceTo(asked, text, 0.2f);
    // This holds without a HUD too, so the race still waits for the missing pad.
    return true;
}

/// Splits the screen, because a level starts with a single view. The computer's racers come after the players and need
/// no view.
void SplitScreenAmongPeople() {
    s32 pictures = 1;
    for (const Player_G* player : Player_G::instances)
        if (!player->IsIAControlled()) pictures = Max(pictures, player->GetPlayerId() + 1);
    // The highest number among the people decides: with people 0 and 1 and computer racers 2 and
    // 3, there are 2 pictures. The game is activated again only if its number of views differs
    // from that.
    const Player_G* first = MainPlayer();
    if (const Game_Z* game = first ? first->GetGame().Get() : nullptr; game && game->GetNbVp() != pictures)
        gData.GameMgr->ActivateGame(gData.GameMgr->GetGameId(first->GetGame()), pictures);
}

} // namespace

void Mission_Multi_Race::CheckNeeds(MissionNeeds_G& needs) {
    needs.That(needs.HasSpline(), "a spline");
    needs.EndVolume();
    needs.That(needs.CountRafts() >= Max(ScriptMgr().GetNbPlayer(), 1), "a raft for each player");
}

SplineInfo_G Mission_Multi_Race::GetSplineInfo() const { return Volume->GetSpline(); }

// ---- Before the start

void Mission_Multi_Race::SetUpMission(bool restart) {
    MissionTemplate_G::SetUpMission(restart);
    // The limit keeps the slots inside Starts and ranks. RecupStartPos needs this number, so it
    // comes first.
    NbPlayers = Min(ScriptMgr().GetNbPlayer(), s32(MaxPlayers));
    RecupStartPos();
    for (s32 slot = 0; slot < NbPlayers; ++slot) {
        const Player_G* player = MainPlayer(slot);
        PlayerMove_G* mover = player ? player->GetPlayerMove() : nullptr;
        if (!mover) continue;
        mover->SetMyPosAndRot(Starts[slot].position, Starts[slot].rotation);
        mover->ForcePlayerOnNearestRaft(false);
        PaddleChecker().SetPlayerWanted(slot, !player->IsIAControlled());
        if (player->IsIAControlled()) mover->PCom_RaceRaft(true);
    }
    SplitScreenAmongPeople();
    LockRafts(true);
    if (GlobalInGameDatas_G* hud = Hud()) hud->StopCountdown();
    phase = Phase::Gathering;
    ranks = {};
}

void Mission_Multi_Race::RestartMission() { PushLine("ResetGame 1"); }

void Mission_Multi_Race::GameReseted() {
    if (!Started) return;
    // Over keeps Update from carrying the old race on until SetUpMission sets Gathering again. The
    // base's restart is called because this class's own would ask for yet another reset.
    phase = Phase::Over;
    MissionTemplate_G::RestartMission();
}

bool Mission_Multi_Race::CancelCheckPoint(Creatures_G&) {
    RestartMission();
    PushLine("StartFadeFromBlack");
    return true;
}

void Mission_Multi_Race::LockRafts(bool locked) const {
    for (Player_G* player : Player_G::instances) player->RaftFlags[RaftFlag::Locked] = locked;
}

bool Mission_Multi_Race::GatherControllers() const {
    constexpr s32 Keyboard = InputPlatForm_Z::Keyboard;
    // The keyboard is suggested only when no controller is free but the keyboard is.
    const Phrase orElse = PaddleChecker().IsFree(Keyboard) ? Phrase::NeedsKeyboard : Phrase::NeedsController;
    const bool isMissing = AskWhoIsMissing(PaddleChecker().IsControllerFree() ? Phrase::PressButton : orElse);
    if (isMissing && HeroAction(Action::MenuCancel).justPressed) PushLine("BackToMenu");
    return !isMissing;
}

void Mission_Multi_Race::StartCountdown() {
    constexpr f32 Counts = 3, Go = 1, HintTime = 5; // seconds: for the numbers 3, 2 and 1, for "Go!", and for the hint
    phase = Phase::CountingDown;
    timeToStart = Counts;
    GlobalInGameDatas_G* hud = Hud();
    if (!hud) return;
    // The HUD counts for 4 seconds but the rafts are released after 3, so "Go!" appears as the
    // race begins.
    hud->StartCountdown(Counts + Go);
    // In the middle, the hint would hide a raft, unless the players' views are side by side.
    const InGamePlayer_G* first = HeroHud();
    // Side by side, a view has about 0.5 of the full width, which is below 0.75; a single view or
    // views above each other have all of it.
    const bool isHalfWide = first && first->GetArea().Width() < 0.75f * hud->GetArea().Width();
    if (Volume->Options.ObjectiveText > 0)
        hud->AddInGameTextInfos(Volume->Options.ObjectiveText, HintTime, !isHalfWide);
}

// ---- The race

void Mission_Multi_Race::Update(f32 dt, bool interactionsFrozen) {
    // Set before the base's update and from the phase that the last frame left, so the frame in
    // which the countdown runs out still counts as paused.
    RunningTimePaused = phase != Phase::Racing;
    MissionTemplate_G::Update(dt, interactionsFrozen);
    if (interactionsFrozen) return;
    if (phase == Phase::Gathering && GatherControllers()) StartCountdown();
    // The time is lowered only while counting down, because the phase is tested first. Frozen
    // frames don't get here, so they stop the countdown as well.
    if (phase == Phase::CountingDown && (timeToStart -= dt) <= 0) {
        phase = Phase::Racing;
        LockRafts(false);
    }
    if (phase == Phase::Racing) {
        UpdateRanks(nullptr);
        ShowRanks();
        AskWhoIsMissing(PaddleChecker().GetRequest()); // a controller may have been pulled out
    }
}

void Mission_Multi_Race::UpdateRanks(const Agent_Z* winner) {
    // Both values lie outside the ratios of the course, which run from 0 to 1, so an absent player
    // is behind everybody and the winner is ahead of everybody.
    constexpr f32 Absent = -1, BeyondTheEnd = 2;
    const SplineInfo_G course = GetSplineInfo();
    if (!course.spline) return;
    std::array<f32, MaxPlayers> come = {};
    for (size_t slot = 0; slot < MaxPlayers; ++slot) {
        const Player_G* player = s32(slot) < NbPlayers ? MainPlayer(s32(slot)) : nullptr;
        const PlayerMove_G* mover = player ? player->GetPlayerMove() : nullptr;
        // The missing player is tested first, because his null pointer would equal a null winner.
        // The winner needs his own value, since another racer may be nearer to the spline's end
        // when he touches the volume.
        come[slot] = !mover ? Absent : player == winner ? BeyondTheEnd : course.GetNearestRatio(mover->GetPos());
    }
    for (size_t slot = 0; slot < MaxPlayers; ++slot) {
        const auto isAhead = [&](f32 other) { return other > come[slot]; };
        // Equal racers share a rank: 0.6, 0.3, 0.6 and an absent player give the ranks 1, 3, 1 and
        // 0.
        ranks[slot] = come[slot] == Absent ? 0 : 1 + s32(std::ranges::count_if(come, isAhead));
    }
}

void Mission_Multi_Race::ShowRanks() const {
    for (s32 slot = 0; slot < NbPlayers; ++slot) {
        String_Z<16> text;
        FormatText(text.Get(), text.Capacity(), Say(Phrase::Place), GetRankName(ranks[size_t(slot)]));
        if (const Player_G* player = MainPlayer(slot)) Tell(*player, text);
    }
}

void Mission_Multi_Race::EnterEndMissionVolume(EndMissionVolumeAgent_G& end, Agent_Z& player) {
    if (phase != Phase::Racing || GetIdFromVolume(end, EndVolumes) < 0) return;
    // Leaving Racing makes later arrivals count for nothing, and stops Update from replacing the
    // winner's rank by one taken from the spline.
    phase = Phase::Over;
    UpdateRanks(&player);
    LockRafts(true);
    MissionSuccess();
}

Mission_MultiTemplate_G::Times Mission_Multi_Race::GetPlayersTime() const {
    Times times = {};
    for (size_t slot = 0; slot < MaxPlayers; ++slot)
        if (phase == Phase::Over && ranks[slot] == 1) times[slot] = RunningTime;
    return times;
}

void Mission_Multi_Race::CleanMission() {
    // The mission may be left before the race has begun, and the rafts would then stay locked.
    LockRafts(false);
    MissionTemplate_G::CleanMission();
}
