/*
 * Plays two panel missions by reading the mission object's state and pressing what it asks for.
 * Enter brings either one to the point where its clock runs. After that, MatchLights and
 * FollowPath each play one step or path, and the Win functions repeat them until the count is
 * full. Both helpers need a started mission, because they dereference Active without a check.
 */
#include "WinPanels.h"
#include "IT_Switch.h"
#include "MenuPlayer.h"
#include "MissionDef_G.h"
#include "MissionManager_G.h"
#include "Mission_ControlPanel.h"
#include "Mission_WireConnect.h"
#include "States_G.h"
#include <algorithm>

namespace {

// Null until the mission has started, even if the manager already lists it as active.
template <class Mission>
Mission* Active() {
    Mission* mission = Missions().GetActive<Mission>();
    return mission && mission->Started ? mission : nullptr;
}

/// Starts the mission, and waits until its clock runs.
template <class Mission>
bool Enter(LevelPlay& play, Hero& nib, const char* volume) {
    if (!Active<Mission>()) nib.SteerTo(volume);
    if (!play.Until(Active<Mission>, Play::FramesIn(10))) return false;
    nib.LetGo();
    MenuPlayer menu(play);
    // The clock must have passed 0.2 seconds with no menu open. If the mission ends meanwhile,
    // this fails.
    for (s32 left = Play::FramesIn(10); left > 0 && play.Frame() && Active<Mission>(); --left) {
        if (!MenuPlayer::IsOpen() && Active<Mission>()->GetMissionRunningTime() > 0.2f) return true;
        if (!menu.GoAhead()) return false;
    }
    return false;
}

/// The hero can stand at several places of the panel, each with two levers: L flips the left one, R the right one.
/// Answers the buttons for those levers at `place` that are in the wrong position.
u16 ToFlip(const Mission_ControlPanel& panel, s32 place) {
    // Place 2, for example, has levers 4 and 5. The result is 0 when both are right, and holds
    // both buttons when both are wrong.
    const auto isWrong = [&](s32 lever) { return panel.GetSwitch(lever)->GetPosition() != panel.GetWantedPos(lever); };
    return u16((isWrong(2 * place) ? u16(Pad::L) : 0) | (isWrong(2 * place + 1) ? u16(Pad::R) : 0));
}

} // namespace

// Each turn either flips levers or moves along the panel, after waiting until the lights have been
// shown and the hero is idle. Success is a rise in the number of steps done, not the position of
// the levers.
bool MatchLights(LevelPlay& play, Hero& nib) {
    const Mission_ControlPanel& panel = *Active<Mission_ControlPanel>();
    const s32 before = panel.GetStepsDone();
    for (s32 turn = 0; turn < 30; ++turn) {
        if (!play.Until([&] { return !panel.IsRevealing() && nib.GetState() == State::CONTROLPANEL_WAIT; }))
            return false;
        if (panel.GetStepsDone() > before) return true;
        // On a tie the lower place wins: from place 2, with 1 and 3 both wrong, he goes to 1.
        s32 nearest = -1;
        for (s32 place = 0; place < panel.GetNbSwitch() / 2; ++place)
            if (ToFlip(panel, place) &&
                (nearest < 0 || std::abs(place - panel.CurrentPlace) < std::abs(nearest - panel.CurrentPlace)))
                nearest = place;

        // With no wrong lever left, a frame passes so that the mission can count the step.
        if (nearest < 0 || nearest == panel.CurrentPlace) {
            if (nearest >= 0) nib.Press(ToFlip(panel, nearest));
            play.Frame();
        } else {
            nib.Stick(nearest < panel.CurrentPlace ? -1 : 1, 0);
            // The stick is let go once he leaves the waiting state; the next turn waits until he
            // is back in it and then chooses afresh.
            play.Until([&] { return nib.GetState() != State::CONTROLPANEL_WAIT; });
            nib.LetGo();
        }
    }
    return false;
}

bool WinControlPanel(LevelPlay& play, Hero& nib) {
    if (!Enter<Mission_ControlPanel>(play, nib, "MISSION_CONTROLPANEL1")) return false;
    const Mission_ControlPanel& panel = *Active<Mission_ControlPanel>();
    while (panel.GetStepsDone() < Mission_ControlPanel::StepsNeeded)
        if (!MatchLights(play, nib)) return false;
    // The record is fetched before the wait, so the condition doesn't go through the panel, which
    // may have ended by then.
    return play.Until([record = panel.MissionDef] { return record->IsWon(); });
}

u16 AwaitFuse(LevelPlay& play) {
    constexpr u16 Buttons[] = {Pad::A, Pad::B, Pad::X, Pad::Y};
    const Mission_WireConnect& board = *Active<Mission_WireConnect>();
    play.Frame(); // so that the last press has ended
    if (!play.Until([&] { return board.GetButtonToPress() >= 0; })) return 0;
    return Buttons[board.GetButtonName(board.GetButtonToPress())];
}

// Stops as soon as the path count rises, or after 20 presses.
bool FollowPath(LevelPlay& play, Hero& nib) {
    const Mission_WireConnect& board = *Active<Mission_WireConnect>();
    const s32 before = board.GetPathsDone();
    for (s32 turn = 0; turn < 20 && board.GetPathsDone() == before; ++turn) nib.Press(AwaitFuse(play));
    return board.GetPathsDone() > before;
}

bool WinWireConnect(LevelPlay& play, Hero& nib) {
    if (!Enter<Mission_WireConnect>(play, nib, "MISSION_WIRECONNECT1")) return false;
    const Mission_WireConnect& board = *Active<Mission_WireConnect>();
    while (board.GetPathsDone() < WirePaths_G::NbBoards * WirePaths_G::NbStages)
        if (!FollowPath(play, nib)) return false;
    return play.Until([record = board.MissionDef] { return record->IsWon(); });
}
