/*
 * Plays missions without a player, one step each time `timer` runs out, and keeps the memory
 * extremes of the current level. Update is the clock: without a mission it calls ChoseNewMission,
 * otherwise `stage` decides whether to travel to the level, start the mission or win it. A null
 * `mission` means that a new one must be found, so the steps clear it after a win or when they
 * can't go on. ForEachPlayable is the common filter for the draw, the final log and the list on
 * the screen.
 */
#include "AutoCompletion_G.h"
#include "CameraAgent_Z.h"
#include "ChangeLevelVolumeAgent_G.h"
#include "Console_Z.h"
#include "CreaturesMove_G.h"
#include "Fonts_Z.h"
#include "GameManager_Z.h"
#include "GlobalInGameDatas_G.h"
#include "Heap_Z.h"
#include "LevelAgent_G.h"
#include "LevelData_G.h"
#include "Log_Z.h"
#include "Mat4x4Buffer_Z.h"
#include "Message_G.h"
#include "MissionInfo_G.h"
#include "MissionManager_G.h"
#include "MissionTemplate_G.h"
#include "MissionVolumeAgent_G.h"
#include "Movie_Z.h"
#include "Player_G.h"
#include "Random_Z.h"
#include "ScriptManager_G.h"

namespace {

constexpr s32 DetourLevel = 3; ///< the level to go through when no door leads to the wanted one
/// After this many steps without a win, the play-through ends.
constexpr s32 MostStepsForAWin = 40;

// Each extreme is kept on its own, so the three numbers may come from different moments.
void RecordMemory(LevelData_G::MemoryStats& worst) {
    CacheState_Z matrices;
    gData.MatrixBuffer->GetState(matrices);
    worst.recorded = true;
    worst.mostMatrices = Max(worst.mostMatrices, matrices.used);
    worst.lowestFree = Min(worst.lowestFree, s32(s_GetFreeMem()));
    worst.smallestLargestBlock = Min(worst.smallestLargestBlock, s32(s_GetLargestFree()));
}

/// Calls `act` for each open mission that can be played automatically, even if it is already won. Missions of levels
/// that aren't open yet are left out, unless `ofClosedLevels` is set.
template <class Act>
void ForEachPlayable(Act act, bool ofClosedLevels = false) {
    // `ofClosedLevels` lifts only the condition on the level. The mission itself must still be
    // opened, belong to this platform and allow automatic play.
    for (const LevelData_G* level : ScriptMgr().GetLevels())
        for (MissionDef_G* mission : level->Advancement.GetMissions())
            if ((level->Advancement.LevelOpened || ofClosedLevels) && MissionInfo_G::Of(mission->Id.type).AutoPlay &&
                mission->IsMissionOnCurrentPlateform() && mission->IsOpened())
                act(*level, *mission);
}

/// Null when there is no such door, or all of them are shut.
const Agent_Z* FindLastDoorTo(s32 level) {
    const Agent_Z* last = nullptr;
    for (const ChangeLevelVolumeAgent_G* door : ChangeLevelVolumeAgent_G::instances)
        if (door->TargetLevel == level && !door->FindWhatShuts()) last = door;
    return last;
}

// Does nothing if the player, his mover or the volume's node is missing. The caller isn't told,
// and simply goes on with its next step.
void TeleportPlayer(const Agent_Z& volume) {
    const Player_G* player = MainPlayer();
    const Node_Z* place = volume.GetNode().Get();
    if (!player || !player->GetMover() || !place) return;
    player->GetMover()->SetMyPosAndRot(place->GetWorldTranslation(), place->GetWorldRotation());
    if (CameraAgent_Z* camera = gData.GameMgr->GetGame(0)->GetCameraAgent(player->GetViewportId()).Get())
        camera->Reset();
}

} // namespace

void AutoCompletion_G::Activate() {
    active = true;
    stepsSinceWin = 0;
    PushLine("DisplayFPS on");
}

void AutoCompletion_G::Update(f32 dt) {
    LevelData_G* current = CurrentLevel();
    if (!current) return;
    if (gData.GameMgr->GetNbGames() > 0 && !gData.MovieMgr->IsPlaying()) RecordMemory(current->MemStats);

    // The timer stands still in menus and while the player can't act, so StepTime counts only time
    // in which a step is possible.
    if (!active || current->MenuLevel || LevelAgent().PlayerInteractionsFreezed()) return;
    timer -= dt;
    if (timer > 0) return;
    // Start again from the full time instead of adding it, so that one long frame leads to one
    // step and not to several.
    timer = StepTime;

    // Each step counts, also those that choose or travel. Steps 1 to 40 are carried out and the
    // 41st ends the run, after about 82 seconds of playable time without a win.
    if (++stepsSinceWin > MostStepsForAWin) return Finish();
    if (!mission) return ChoseNewMission();
    switch (stage) {
    case Stage::OnTheWay: return GoToLevel();
    case Stage::InLevel: return StartMission();
    case Stage::Started: return WinMission();
    }
}

// The three fields are set together, because GoToLevel reads `level` and Update reads `stage` on
// behalf of `mission`.
void AutoCompletion_G::Choose(MissionDef_G* chosen, const LevelData_G* where, Stage reached) {
    mission = chosen;
    level = where;
    stage = reached;
}

MissionDef_G* AutoCompletion_G::DrawCandidate(bool ofClosedLevels) const {
    constexpr s32 MostCandidates = 255;
    StaticArray_Z<MissionDef_G*, MostCandidates> candidates;
    const auto add = [&](const LevelData_G& where, MissionDef_G& open) {
        const bool isWanted = onlyLevel == AllLevels || onlyLevel == where.LevelIndex;
        // Candidates beyond the array's capacity are left out of this draw. They can come up
        // later, when others have been won.
        if (isWanted && !open.IsWon() && candidates.GetSize() < MostCandidates) candidates.Add(&open);
    };
    ForEachPlayable(add, ofClosedLevels);
    // Test for the empty list first: the upper bound of the draw would be -1 otherwise.
    return candidates.GetSize() == 0 ? nullptr : candidates[Alea(0, candidates.GetSize() - 1)];
}

void AutoCompletion_G::ChoseNewMission() {
    // Missions that are already running come first.
    const LevelData_G* here = CurrentLevel();
    if (Missions().AutoCompletionWaitForMission())
        return Choose(Missions().GetMissionForAutoCompletion(), here, Stage::Started);
    if (const MissionTemplate_G* running = Missions().GetHighestPriorityMission(); running && running->MissionDef) {
        const MissionInfo_G& info = MissionInfo_G::Of(running->MissionDef->Id.type);
        // The mission is running already, so the travel and the start are skipped and the next
        // step goes straight to WinMission.
        if (info.Priority >= 1 && info.AutoPlay) return Choose(running->MissionDef, here, Stage::Started);
    }

    MissionDef_G* drawn = DrawCandidate(false);
    // Closed levels get their turn only when the open ones have nothing left to win.
    if (!drawn) drawn = DrawCandidate(true);
    if (!drawn) return Finish();
    Choose(drawn, ScriptMgr().GetLevelDataForMission(drawn), Stage::OnTheWay);
}

/// Logs the open missions that aren't won, and returns to the menu, where the player takes over again.
void AutoCompletion_G::Finish() {
    ForEachPlayable(
        [](const LevelData_G&, const MissionDef_G& left) {
            if (!left.IsWon()) LogLine("Auto-play could not win %s", left.GetDebugText().Get());
        },
        onlyLevel == AllLevels);
    // From here on Update takes no more steps, even while the screen is still fading.
    active = false;
    gData.ProgramFlags &= ~ProgramFlag::SkipMovie;
    PushLine("SetFrame 0");
    PushLine("DisplayFPS off");
    // The message goes to the level agent, whose BhvToMenu then plays the menu level.
    Hud()->StartFadeToBlack(0, {.agent = Agent_ZHdl(LevelAgent().GetHandle()), .message = msg_to_menu});
}

// Arriving takes a step of its own, and the mission starts in the step after it. Until then the
// stage stays the same, so each step looks for a way again. After the detour, for example, the
// search begins anew with a direct door. Only if neither door exists is the level loaded by a
// console command.
void AutoCompletion_G::GoToLevel() {
    if (level == CurrentLevel())
        stage = Stage::InLevel;
    else if (const Agent_Z* door = FindLastDoorTo(level->LevelIndex))
        TeleportPlayer(*door);
    else if (const Agent_Z* detour = FindLastDoorTo(DetourLevel))
        TeleportPlayer(*detour);
    else
        PushLine("PlayLevel %s", level->BigFileName.Get());
}

void AutoCompletion_G::StartMission() {
    MissionVolumeAgent_G* volume = MissionVolumeAgent_G::GetVolumeForMissionDef(*mission);
    if (!volume) {
        // Without a volume the mission can't be started. Give it up, so that the next step chooses
        // again.
        mission = nullptr;
        return;
    }
    TeleportPlayer(*volume);
    volume->StartMission(false);
    stage = Stage::Started;
}

void AutoCompletion_G::WinMission() {
    // A mission that the manager names takes the place of the chosen one.
    if (MissionDef_G* first = Missions().GetMissionForAutoCompletion()) mission = first;
    if (Missions().GetMissionTemplate(mission)) {
        stepsSinceWin = 0;
        // `mission` is already null when WinMission runs, so the next step chooses a new one.
        Missions().WinMission(std::exchange(mission, nullptr));
        return;
    }
    MissionVolumeAgent_G* volume = MissionVolumeAgent_G::GetVolumeForMissionDef(*mission);
    // The mission isn't running, so start it once more if it can still be won. The stage remains
    // Started, and the next step tries the win again.
    if (volume && !mission->IsWon() && mission->IsOpened())
        volume->StartMission(false);
    else
        mission = nullptr;
}

void AutoCompletion_G::Draw() const {
    constexpr s32 Left = 16, ListTop = 30, Bottom = 400, LineStep = 7, WonLeft = 200, ColumnStep = 110;
    constexpr f32 Large = 0.5f, Small = 0.3f;
    constexpr s32 ChoiceToWin = 3;
    const Fonts_Z* font = BaseInGameDatas_G::GetFont();
    if (!font || !active) return;

    String_Z<128> text;
    if (mission) {
        text.Sprintf("Mission %s : choice %d", mission->GetDebugText().Get(), ChoiceToWin);
        font->DrawString(text, Left, Left, COLOR_RED, COLOR_RED, Large, HudDepth);
    }
    text.Sprintf("TimeAction : %0.2f", double(timer));
    font->DrawString(text, Left, Bottom, COLOR_GREEN, COLOR_GREEN, Large, HudDepth);

    struct Column {
        s32 x, y;
        Color color;
    } open{Left, ListTop, COLOR_GREEN}, won{WonLeft, ListTop, COLOR_YELLOW};
    ForEachPlayable([&](const LevelData_G&, const MissionDef_G& listed) {
        Column& column = listed.IsWon() ? won : open;
        font->DrawString(listed.GetDebugText(), column.x, column.y, column.color, column.color, Small, HudDepth);
        column.y += LineStep;
        // Only the won missions wrap. Rows start at 30 and are 7 apart, so after 53 rows `y` is
        // 401, which is beyond 400, and the next column begins at x = 310. The assignment keeps
        // the colour.
        if (won.y > Bottom) won = {won.x + ColumnStep, ListTop, won.color};
    });
}

void AutoCompletion_G::GetMemoryStats() {
    // Levels without a record are skipped, since their numbers were never measured.
    for (const LevelData_G* each : ScriptMgr().GetLevels())
        if (const LevelData_G::MemoryStats& worst = each->MemStats; worst.recorded)
            LogNote("%s: at least %d bytes free, %d in one block; at most %d matrices", each->LevelName.Get(),
                    worst.lowestFree, worst.smallestLargestBlock, worst.mostMatrices);
}
