/*
 * Strings the missions of its child volumes together under one clock. Set-up lists these stations
 * and opens the first, and each win opens the next. Update runs the clock and leads to success
 * when all are won, or to a loss in several steps when time is up. A station may take the hero to
 * another level, where the heist has no volume; its list, flags and time are kept meanwhile, and
 * success or failure waits until the volume is back.
 */
#include "Mission_Heist.h"
#include "Console_Z.h"
#include "EndMissionVolumeAgent_G.h"
#include "InGamePlayer_G.h"
#include "LevelAgent_G.h"
#include "LevelData_G.h"
#include "MissionManager_G.h"
#include "MissionNeeds_G.h"
#include "MissionTools_G.h"
#include "MissionVolumeAgent_G.h"
#include "MusicManager_G.h"
#include "Phrase.h"
#include "RtcScriptAgent_G.h"
#include "ScriptManager_G.h"
#include "Sound_G.h"
#include <algorithm>

namespace {

void StopWarning() { ScriptMgr().StopMenuSound(HudSound::HeistTimer); }

MissionVolumeAgent_G* GetStation(const Mission_Heist& heist, s32 index) {
    return AgentCast<MissionVolumeAgent_G>(heist.GetVolumeId(index, MissionTemplate_G::MissionVolumes));
}

} // namespace

void Mission_Heist::CheckNeeds(MissionNeeds_G& needs) {
    const s32 count = needs.CountSons("", MissionVolumes);
    needs.That(count > 0, "a station: a mission's volume directly below it");
    needs.That(count <= MaxStations, "room for so many stations");
    needs.That(needs.AreMissionsDeclared(), "the mission of a station");
    needs.Ornaments();
    needs.FailureCutscene();
}

// ---- Lifecycle

void Mission_Heist::SetUpMission(bool restart) {
    if (const LevelData_G* level = CurrentLevel()) MusicMgr().SetMusicZone(level->GetMusicId(0));
    if (restart) inputForbidden = hasBegun = false;
    // A set-up while the heist is running must keep the wins and the clock, so it only chooses the
    // music. A restart has just cleared the flag and goes on.
    if (hasBegun) return;

    MissionTemplate_G::SetUpMission(restart);
    ShowPlace();
    totalTime = GetTimeLimit();
    allWon = successSent = finished = false;
    loss = Loss::None;
    AddHeistStation();
}

void Mission_Heist::StartMission() {
    if (hasBegun) return ShowPlace();
    MissionTemplate_G::StartMission();
    SetUpMission(false); // chooses the music again: the level has other music while a heist is active
    // Set only after SetUpMission, which would otherwise return before it lists the stations.
    hasBegun = true;
    PushLine("CheckAutoStart");
}

void Mission_Heist::Update(f32 dt, bool interactionsFrozen) {
    MissionTemplate_G::Update(dt, interactionsFrozen);
    if (interactionsFrozen || finished) return;
    RunClock();

    const auto runs = [](const MissionDef_G* station) { return Missions().GetMissionTemplate(station); };
    // Waits until no station's mission is left and the heist has its volume. Succeed may have run
    // already and then does nothing, but the place still has to be hidden.
    if (allWon && Volume && std::ranges::none_of(stations, runs)) {
        finished = true;
        HidePlace();
        return Succeed();
    }
    // While time is up and no cutscene plays, each frame ends here, and RunOutOfTime moves the
    // loss on by a step.
    if (totalTime > 0 && RunningTime >= totalTime && !RtcScriptAgent_G::IsPlayingRtc) return RunOutOfTime();
    CheckHeistSuccess();
    ShowTimeLeft();
}

void Mission_Heist::CleanMission() {
    MissionTemplate_G::CleanMission();
    ResetHeistStation(loss != Loss::None);
    PushLine("PlayLevelMUSIC");
    MissionVolumeAgent_G::CheckAnims();
}

// A station as the cause gives false, so that the heist goes on while the hero is in that
// station's level.
bool Mission_Heist::LeaveLevel(const MissionDef_G* cause) { return std::ranges::count(stations, cause) == 0; }

void Mission_Heist::ShowPlace() const { ShowBelow(GetVolumeNode()); }

void Mission_Heist::HidePlace() const { HideBelow(GetVolumeNode()); }

// ---- Stations

void Mission_Heist::AddHeistStation() {
    // If the heist has no volume, a station has taken the hero to another level. Keep the list then, because the
    // stations can't be found from there.
    if (Volume) stations.Empty();
    for (s32 i = 0; i < GetNbVolume(MissionVolumes) && !stations.IsFull(); ++i) {
        MissionVolumeAgent_G* station = GetStation(*this, i);
        MissionDef_G* record = station ? station->GetMissionDef() : nullptr;
        if (!record) continue;
        if (record->Id.type == MISSION_TYPE::SEMAPHORE) HideBelow(station->GetNode().Get());
        Missions().RemoveOneThatStayed(*record);
        // Wins from an earlier try have to go, or CheckHeistSuccess would open the following
        // stations at once.
        record->Now().Won = station->AutoStartBlocked = false;
        stations.Add(record);
    }
    if (stations.GetSize() > 0) stations[0]->Now().Opened = true;
    MissionVolumeAgent_G::CheckAnims();
}

void Mission_Heist::ResetHeistStation(bool failRunning) {
    StopWarning();
    for (MissionDef_G* station : stations) {
        MissionTemplate_G* running = failRunning ? Missions().GetMissionTemplate(station) : nullptr;
        if (running && running->Started && !running->Won && station->IsOpened()) {
            running->GivenUp = true; // so that it is removed, and can't be won any more
            running->MissionFailure(false);
        }
        // Closes the first station too. AddHeistStation opens it again at the next full set-up.
        station->Now().Opened = station->Now().Won = false;
    }
}

// Goes through the stations in order and stops at the first one not won. With three stations and
// the first won, it opens the second, finds that not won and returns false, so the third stays
// closed. Without a volume, a complete win is only remembered in `allWon`, and Update finishes it
// later.
bool Mission_Heist::CheckHeistSuccess() {
    for (s32 i = 0; i < stations.GetSize(); ++i) {
        if (!stations[i]->IsWon()) return allWon = false;
        if (i + 1 < stations.GetSize()) stations[i + 1]->Now().Opened = true;
    }
    if (Volume)
        Succeed();
    else
        LevelAgent().keepBlackScreen = true;
    return allWon = true;
}

void Mission_Heist::Succeed() {
    // Several paths lead here, some of them frame after frame. Only the first call since the last
    // full set-up gets through.
    if (std::exchange(successSent, true)) return;
    MissionSuccess();
    StopWarning();
    LevelAgent().keepBlackScreen = true;
}

// ---- Time

void Mission_Heist::AddTime(f32 seconds) {
    // A heist without a limit must stay without one: adding 10 seconds to 0 would give it a limit
    // of 10.
    if (totalTime > 0) totalTime += seconds;
}

void Mission_Heist::RunClock() {
    // The control panel, for one, asks for this pause while its success is under way.
    RunningTimePaused = std::ranges::any_of(stations, [](const MissionDef_G* station) {
        const MissionTemplate_G* running = Missions().GetActiveMission(station->Id.type);
        return running && running->PauseTimerInHeistOrFennimar();
    });
    // The gauge shows the share that is used up: 30 of 120 seconds give 0.25. It stands still
    // during a pause, and is 0 without a limit.
    if (InGamePlayer_G* hud = HeroHud(); hud && !RunningTimePaused)
        hud->mgJauge.Value = totalTime > 0 ? RunningTime / totalTime : 0.0f;
}

void Mission_Heist::ShowTimeLeft() const {
    constexpr f32 Short = PageHeist::ShownSeconds, VeryShort = 5;
    constexpr f32 CalmSize = 1.2f, WarningSize = 1.6f, AlarmSize = 2;
    constexpr Color White{1, 1, 1, 1}, Yellow{1, 1, 0, 1}, Red{1, 0, 0, 1};
    InGamePlayer_G* hud = HeroHud();
    if (!hud) return;
    if (totalTime <= 0) {
        hud->heist.Shown = {};
        return;
    }
    const f32 left = Max(totalTime - RunningTime, 0.0f);
    if (left > Short)
        hud->heist.Shown = {left, CalmSize, White};
    else if (left > VeryShort)
        hud->heist.Shown = {left, WarningSize, Yellow};
    else
        hud->heist.Shown = {left, AlarmSize, Red};
    left > Short ? StopWarning() : ScriptMgr().PlayMenuSoundNoRepeat(HudSound::HeistTimer);
}

// Called frame after frame, with `loss` as its memory. The first call fails the running station,
// and later ones wait for the volume. Then the cutscene starts, and RtcShut calls Fail when it
// ends; without a cutscene, Fail follows at once.
void Mission_Heist::RunOutOfTime() {
    inputForbidden = true;
    if (loss == Loss::None) {
        loss = Loss::StationsFailed;
        return ResetHeistStation(true);
    }
    // If the heist has no volume, the hero is still in the level to which a station has taken him. Wait until he is
    // back.
    if (loss != Loss::StationsFailed || !Volume) return;
    if (!PlayFailureCutscene()) return Fail();
    loss = Loss::CutscenePlays;
}

void Mission_Heist::Fail() {
    loss = Loss::Done;
    HidePlace();
    StopWarning();
    MissionFailure(true);
}

// ---- Events and questions

void Mission_Heist::RtcShut(const Name_Z& cutscene) {
    MissionTemplate_G::RtcShut(cutscene);
    if (loss == Loss::CutscenePlays && cutscene == Name_Z(GetFailureCutscene())) Fail();
}

void Mission_Heist::EnterEndMissionVolume(EndMissionVolumeAgent_G& end, Agent_Z&) {
    if (!allWon || !IsFirstEnd(end)) return;
    HidePlace();
    Succeed();
    ResetHeistStation(false);
}

void Mission_Heist::MissionJustWon(const MissionDef_G&) {
    if (hasBegun) CheckHeistSuccess(); // before its start the heist has no stations, which would count as a win
}

MissionTemplate_G::AfterDeath Mission_Heist::PlayerDied(Creatures_G&) {
    constexpr f32 ToldFor = 4; // seconds for which a text says that the heist starts again
    // Has to be asked before ResetHeistStation, which clears the wins. If no station was won,
    // there is no progress to lose and nothing is announced.
    if (std::ranges::any_of(stations, &MissionDef_G::IsWon)) Announce(Phrase::FromTheStart, ToldFor);
    ResetHeistStation(true);
    return AfterDeath::Restart;
}

bool Mission_Heist::GetMissionSmelloObjectif(Vec3f& out) const { return GetPositionOf(GetVolumeNode(), out); }

// Stations open in order, so the first open one without a win is the one to play now.
MissionDef_G* Mission_Heist::MissionForAutoCompletion() {
    for (MissionDef_G* station : stations)
        if (station->IsOpened() && !station->IsWon()) return station;
    return nullptr;
}
