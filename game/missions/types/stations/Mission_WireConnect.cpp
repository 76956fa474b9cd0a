/*
 * Plays the wire game as a chain of timed phases. SetUpMission reads the nodes and the path table,
 * and InitCurrentPath starts to reveal a path. Update counts phaseTime down and lets RunPhase take
 * the next step, until the whole path is shown and the phase becomes Input. ReadInput then
 * compares presses with the names that RevealStep has drawn. A wrong press reveals the same path
 * again; the last right one leads through LightLastWire, LightStage and NextPath to GoToNextStage,
 * which chooses another path or wins.
 */
#include "Mission_WireConnect.h"
#include "ActiveMissions_G.h"
#include "AnimTools_G.h"
#include "Anim_G.h"
#include "InGamePlayer_G.h"
#include "InputPlatForm_Z.h"
#include "Log_Z.h"
#include "MissionNeeds_G.h"
#include "MissionTools_G.h"
#include "MissionVolumeAgent_G.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "Random_Z.h"
#include "States_G.h"
#include "VibrationManager_C.h"
#include <algorithm>

namespace {

using Nodes = MissionTemplate_G::Nodes;

constexpr const char *PathTable = "DEF_CHEMIN", *ValidatedButtons = "DEF_BOUTON_VALIDATE";
/// In seconds: the mission's time limit, the pause between two parts of a path that light up, and each short pause
/// after a completed path.
constexpr f32 TotalTime = 300, RevealPause = 0.05f, EndPause = 0.3f;

namespace WireSound {
enum : s32 { Revealed = 102, Right = 108, Wrong = 109, PathDone = 110 };
}
namespace HeroAnim {
// ValidButton draws a number from FirstPress to LastPress, so the one between them must be a press
// too.
enum : s32 { FirstPress = 323, LastPress = 325, Shock = 326 };
}

// An index without a node is passed over, so the loops may run to the fixed maximums even if the
// level has fewer nodes.
void Show(const Nodes& nodes, s32 index, bool show) {
    if (Node_Z* node = MissionTemplate_G::NodeAt(nodes, index)) show ? node->UnHide(true) : node->Hide(true);
}

void HideFirst(const Nodes& nodes, s32 count) {
    for (s32 i = 0; i < count; ++i) Show(nodes, i, false);
}

} // namespace

// ---- Starting and ending

void Mission_WireConnect::CheckNeeds(MissionNeeds_G& needs) {
    needs.Sons(ValidatedButtons, 1);
    needs.Node(PathTable);
    WirePaths_G table;
    // Read with a button limit, as in SetUpMission, so that a path with a button the board lacks
    // counts as missing here too.
    table.InitChemin(needs.GetText(PathTable), needs.CountSons(ValidatedButtons));
    needs.That(table.IsComplete(), "a path for every stage in", PathTable);
    needs.Ornaments();
    needs.Camera();
    for (const char* looks : {"DEF_FIL_PATH", "DEF_FIL_VALIDATE", "DEF_BOUTON_PATH"}) needs.Sons(looks, 1);
}

void Mission_WireConnect::SetUpMission(bool restart) {
    MissionTemplate_G::SetUpMission(restart);
    // Comes first: PreparePage, the button limit for InitChemin and ResetGameVisual all use the
    // layout.
    ReadLayout();
    PreparePage();
    const Node_Z* table = FindNode(Name_Z(PathTable));
    if (const s32 bad = paths.InitChemin(table ? table->GetUserDefine() : nullptr, layout.validatedButtons.GetSize()))
        LogLine("Mission volume %s ignores %d of the lines of %s", Volume->GetMissionId().GetName().Get(), bad,
                PathTable);
    SetSoundNode("SOUND_NODE");
    CreateSoundAgent(SoundClass);

    // Must precede InitCurrentPath, which looks up the path by board and stage, and chooses its
    // variant by the two counters.
    board = stage = validPresses = pathsDone = 0;
    timeIsUp = false;
    ResetGameVisual();
    InitCurrentPath(true);
}

void Mission_WireConnect::ReadLayout() {
    const auto sons = [&](const char* name) { return GetSonsOf(Name_Z(name)); };
    layout.stageLights = sons("DEF_END");
    layout.boardsDone = sons("DEF_START_VERT");
    layout.boardsToDo = sons("DEF_START_ROUGE");
    layout.idleWires = sons("DEF_FIL_NO_PATH");
    layout.pathWires = sons("DEF_FIL_PATH");
    layout.validatedWires = sons("DEF_FIL_VALIDATE");
    layout.wireSplines = sons("DEF_FIL_SPLINE");
    layout.pathButtons = sons("DEF_BOUTON_PATH");
    layout.validatedButtons = sons(ValidatedButtons);
    // With several sons, the last one becomes the spark.
    for (const Node_ZHdl& son : sons("DEF_FX")) layout.spark = son;
}

void Mission_WireConnect::PreparePage() const {
    InGamePlayer_G* hud = HeroHud();
    if (!hud) return;
    hud->wireConnect.Enabled = true;
    for (s32 button = 0; button < WirePaths_G::MaxButtons; ++button)
        if (const Node_Z* node = NodeAt(layout.validatedButtons, button))
            hud->wireConnect.SetKey3DMousePos(button, node->GetWorldTranslation());
}

void Mission_WireConnect::StartMission() {
    MissionTemplate_G::StartMission();
    SetFixCamera(0);
    if (PlayerMove_G* hero = HeroMove()) {
        hero->StaticWaitAnim = Anim::Idle;
        PST_TOOLS_SwitchAnimNoSmooth(hero, Anim::Idle); // a blend would stop in mid-step while texts are shown
    }
    HoldHero(State::STATIC_WAIT);
}

void Mission_WireConnect::RegisterPlayer(Player_G&) {
    SetFixCamera(0);
    PreparePage(); // a new hero has a new HUD
}

void Mission_WireConnect::CleanMission() {
    MissionTemplate_G::CleanMission();
    PutOutPath(true);
    ReleaseHero();
    VibrationMgr().StopAllVibrations();
}

// ---- How the board looks

void Mission_WireConnect::ResetGameVisual() const {
    HideFirst(layout.stageLights, WirePaths_G::NbStages);
    HideFirst(layout.boardsDone, WirePaths_G::NbBoards);
    HideFirst(layout.boardsToDo, WirePaths_G::NbBoards);
    PutOutPath(true);
}

// The three lists share their numbering: of a wire's three nodes, the one for `look` is shown and
// the other two are hidden.
void Mission_WireConnect::ShowWire(s32 wire, WireLook look) const {
    Show(layout.idleWires, wire, look == WireLook::Idle);
    Show(layout.pathWires, wire, look == WireLook::Path);
    Show(layout.validatedWires, wire, look == WireLook::Validated);
}

// WrongButton passes false, so the buttons that were pressed rightly stay lit while the path is
// shown again.
void Mission_WireConnect::PutOutPath(bool withValidatedButtons) const {
    for (s32 wire = 0; wire < WirePaths_G::MaxWires; ++wire) ShowWire(wire, WireLook::Idle);
    HideFirst(layout.pathButtons, WirePaths_G::MaxButtons);
    if (withValidatedButtons) HideFirst(layout.validatedButtons, WirePaths_G::MaxButtons);
    if (Node_Z* node = layout.spark.Get()) node->Hide(true); // this also removes its trail
}

// ---- From path to path

s32 Mission_WireConnect::ChooseVariant() const {
    // How good a player is shows in the correct presses that he has needed for each path: after a mistake, he must
    // start the path again. A good player gets the hardest variant, a bad one the easiest, and any other a random one.
    constexpr s32 FewPresses = 3, ManyPresses = 4, Easiest = 0, Hardest = WirePaths_G::NbVariants - 1;
    // The division drops the fraction: 11 presses for 4 paths give 2 and so the hardest variant,
    // 14 for 3 give 4 and a random one, 15 for 3 give 5 and the easiest. Before the first path is
    // done, the check for 0 prevents a division by zero.
    if (pathsDone > 0 && validPresses / pathsDone < FewPresses) return Hardest;
    if (pathsDone > 0 && validPresses / pathsDone > ManyPresses) return Easiest;
    return Alea(Easiest, Hardest);
}

void Mission_WireConnect::InitCurrentPath(bool choose) {
    if (choose) path = paths.Get(board, stage, ChooseVariant());
    revealStep = 0;
    // Step 0 is a wire, so the first button is step 1.
    buttonStep = 1;
    // RevealStep draws new names even when the same path is shown again, so the player can't just
    // repeat the old presses.
    std::ranges::fill(names, NoName);
    if (Node_Z* node = layout.spark.Get()) node->UnHide(true);
    spark = {};
    Wait(Phase::Revealing, RevealPause);
}

void Mission_WireConnect::Wait(Phase next, f32 seconds) {
    phase = next;
    phaseTime = seconds;
}

void Mission_WireConnect::Update(f32 dt, bool interactionsFrozen) {
    MissionTemplate_G::Update(dt, interactionsFrozen);
    if (interactionsFrozen || Won || !HeroMove()) return;
    UpdateClock();
    // Without a path, there is nothing to play. Usually, a mission that lacks a path doesn't even start: see
    // CheckNeeds.
    if (path.GetSize() == 0) return;
    // At most one step is taken per frame, and Wait then sets the full pause again: a frame of 0.2
    // seconds still reveals one part, not four. During Input, phaseTime stands still.
    if (phase != Phase::Input && (phaseTime -= dt) <= 0) RunPhase();
    // RunPhase may just have won the mission. The phase is then Input and the path still the
    // finished one, so ReadInput would go on counting presses for it.
    if (Won) return;
    if (phase == Phase::Input) ReadInput();
    UpdateElecFX(dt);
}

void Mission_WireConnect::UpdateClock() {
    const f32 left = TotalTime - RunningTime;
    if (InGamePlayer_G* hud = HeroHud()) hud->wireConnect.TimeLeft = left;
    // During a heist timeIsUp stays false, so if the time has run out, the failure follows at the
    // first update after the heist. Once set, it keeps the failure from being reported again in
    // each frame.
    if (left > 0 || timeIsUp || IsMissionActive(MISSION_TYPE::HEIST)) return;
    timeIsUp = true;
    MissionFailure(true);
}

void Mission_WireConnect::RunPhase() {
    switch (phase) {
    case Phase::Input: return;
    case Phase::Revealing: return RevealStep();
    case Phase::LightLastWire:
        // ValidButton has left buttonStep at the last button. In a path of 3 steps that is 1, and
        // wire step 2 is lit here. A path that ends with a button has no such wire.
        if (buttonStep + 1 < path.GetSize()) ShowWire(path[buttonStep + 1], WireLook::Validated);
        return Wait(Phase::LightStage, EndPause);
    case Phase::LightStage:
        Show(layout.stageLights, stage, true);
        PlaySound(WireSound::PathDone);
        return Wait(Phase::NextPath, EndPause);
    case Phase::NextPath: return GoToNextStage();
    }
}

void Mission_WireConnect::RevealStep() {
    const s32 number = path[revealStep];
    if (WirePaths_G::IsButton(revealStep)) {
        // Stored by button, not by step: if a path passes a button twice, the name drawn last
        // holds for both presses.
        names[number] = Alea(0, NbButtons - 1);
        Show(layout.pathButtons, number, true);
    } else {
        ShowWire(number, WireLook::Path);
        PlaySound(WireSound::Revealed);
    }
    Wait(++revealStep < path.GetSize() ? Phase::Revealing : Phase::Input, RevealPause);
}

void Mission_WireConnect::GoToNextStage() {
    phase = Phase::Input;
    // Before InitCurrentPath, because this hides the spark and InitCurrentPath shows it again.
    PutOutPath(true);
    if (++stage == WirePaths_G::NbStages) {
        Show(layout.boardsToDo, board, false);
        Show(layout.boardsDone, board, true);
        HideFirst(layout.stageLights, WirePaths_G::NbStages);
        stage = 0;
        // Returns without InitCurrentPath, since `board` is now 3 and would point past the end of
        // the path table.
        if (++board == WirePaths_G::NbBoards) return MissionSuccess();
    }
    InitCurrentPath(true);
}

// ---- The player's presses

void Mission_WireConnect::ReadInput() {
    u32 pressed = 0;
    for (s32 signal = 0; signal < NbButtons; ++signal)
        if (HeroButton(signal).justPressed) pressed |= 1u << signal;
    // The buttons pressed in this frame must be exactly the right one. If name 2 is wanted, the
    // mask must be 4; pressing 0 and 2 together gives 5 and is wrong. The name is valid here,
    // because Input begins only after every step has been revealed.
    if (pressed == 1u << names[path[buttonStep]])
        ValidButton();
    else if (pressed != 0)
        WrongButton();
}

void Mission_WireConnect::ValidButton() {
    ++validPresses;
    PlaySound(WireSound::Right);
    ShowWire(path[buttonStep - 1], WireLook::Validated);
    Show(layout.validatedButtons, path[buttonStep], true);
    Show(layout.pathButtons, path[buttonStep], false);
    Act(Alea(HeroAnim::FirstPress, HeroAnim::LastPress));
    // Buttons are two steps apart. With 5 steps, buttonStep goes from 1 to 3; the next press finds
    // 5 < 5 false and completes the path.
    if (buttonStep + 2 < path.GetSize()) {
        buttonStep += 2;
    } else {
        ++pathsDone;
        Wait(Phase::LightLastWire, EndPause);
    }
}

// validPresses keeps its value, so the presses of a failed attempt raise the average by which
// ChooseVariant judges the player.
void Mission_WireConnect::WrongButton() {
    PlaySound(WireSound::Wrong);
    PutOutPath(false);
    Act(HeroAnim::Shock);
    InitCurrentPath(false);
    VibrationMgr().Play(Hero()->GetPlayerPad(), Rumble::Long);
}

// ---- The spark

void Mission_WireConnect::UpdateElecFX(f32 dt) {
    constexpr f32 WiresASecond = 6.4f;
    // Buttons are numbered row by row, two to a row, and a wire between two rows runs downwards.
    constexpr s32 Row = 2;
    // Happens when the spark has left the last wire of a path, or when a shorter path has taken
    // its place.
    if (spark.step >= path.GetSize()) spark = {};
    if (WirePaths_G::IsButton(spark.step)) {
        const s32 passed = path[spark.step], wire = spark.step + 1;
        // At the button to be pressed next, or at a path's end, the spark goes back to step 0.
        // That is a wire, so below this block spark.step always stands for a wire.
        if (passed == path[buttonStep] || wire == path.GetSize())
            spark = {};
        else if (wire + 1 < path.GetSize() && path[wire + 1] <= passed - Row)
            spark = {.step = wire, .along = 1, .direction = -1};
        else
            spark = {.step = wire};
    }

    spark.along = Clamp(spark.along + WiresASecond * dt * spark.direction, 0.0f, 1.0f);
    const SplineInfo_G track = SplineInfo_G::Of(NodeAt(layout.wireSplines, path[spark.step]));
    if (Node_Z* node = layout.spark.Get(); node && track.spline) {
        node->SetFromWorldTrans(track.GetPoint(spark.along));
        node->Changed();
        node->Update();
    }
    // Clamp yields exactly 0 or 1 at the ends, so comparing for equality works. This stands
    // outside the block above, so a wire without a spline doesn't stop the spark.
    if (spark.along == 0 || spark.along == 1) ++spark.step;
}
