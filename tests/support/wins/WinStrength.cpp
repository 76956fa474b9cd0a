/*
 * Plays a timing game at a dial and a game of fast pressing. Both go through Begin, which clears
 * the menus until the hero can act. SwingDial predicts the cursor's course from its last step, and
 * WinPushButton swings again until the result is good enough.
 */
#include "WinStrength.h"
#include "ActiveMissions_G.h"
#include "LevelAgent_G.h"
#include "MenuPlayer.h"
#include "MissionDef_G.h"
#include "MissionManager_G.h"
#include "Mission_PushButton.h"
#include "ScriptManager_G.h"

namespace {

// Null when the mission isn't active, so callers check it before they rely on the dial.
const Mission_PushButton* Dial() { return Missions().GetActive<Mission_PushButton>(); }

/// Walks into the volume unless the mission is already running, and answers the mission's menus.
bool Begin(LevelPlay& play, Hero& nib, const char* volume, const MissionDef_G& record) {
    MenuPlayer menu(play);
    if (!record.IsRunning()) nib.SteerTo(volume);
    if (!play.Until([&] { return record.IsRunning() || MenuPlayer::IsOpen(); })) return false;
    nib.LetGo();
    // Menus can follow one another, so it succeeds only in a frame with no menu, an active mission
    // and free controls.
    for (s32 left = Play::FramesIn(20); left > 0 && play.Frame(); --left) {
        if (const std::vector<std::string> lines = MenuPlayer::Lines(); !lines.empty())
            menu.Choose(lines.front());
        else if (IsMissionActive(record) && !LevelAgent().PlayerInteractionsFreezed())
            return true;
    }
    return false;
}

} // namespace

bool SwingDial(LevelPlay& play, Hero& nib, f32 power, f32 stop) {
    // The game reacts to a press two frames later.
    const auto pressAt = [&](BUTTON_STATE state, f32 place) {
        f32 before = Dial()->GetCursor();
        const auto isDue = [&] {
            // `before` now holds the current cursor, so the quotient is the number of frames to
            // `place`. At 0.80 with a step of 0.05, 0.92 is 2.4 frames away, and the press is due.
            // A falling cursor has a negative step, which leaves the quotient positive.
            const f32 step = Dial()->GetCursor() - std::exchange(before, Dial()->GetCursor());
            return Dial()->GetState() != state || (step != 0 && (place - before) / step < 2.5f);
        };
        // If the dial has left the state, the moment is missed and nothing is pressed.
        if (!play.Until(isDue) || Dial()->GetState() != state) return false;
        nib.Press(Pad::A);
        return true;
    };
    const auto isIn = [](BUTTON_STATE state) { return Dial() && Dial()->GetState() == state; };
    if (!play.Until([&] { return !Dial() || isIn(BUTTON_STATE::Ready); })) return false;
    // Presses again until the dial leaves Ready, with two frames between for it to react.
    for (s32 tries = 0; tries < 10 && isIn(BUTTON_STATE::Ready) && play.Frames(2); ++tries) nib.Press(Pad::A);
    return Dial() && pressAt(BUTTON_STATE::Rising, power) && pressAt(BUTTON_STATE::Falling, stop);
}

bool WinPushButton(LevelPlay& play, Hero& nib) {
    const MissionDef_G& record = *ScriptMgr().GetMission("GARDEN", "MISSION_PUSHBUTTON1");
    if (!Begin(play, nib, "MISSION_PUSHBUTTON1", record)) return false;
    // A failed swing is simply tried again; the percentage decides, within ten tries.
    for (s32 tries = 0; tries < 10 && Dial() && Dial()->GetReussitePercent() < 0.99f; ++tries)
        SwingDial(play, nib, 0.92f, Mission_PushButton::ZoneCentre);
    return play.Until([&] { return record.IsWon(); });
}

bool WinPushLift(LevelPlay& play, Hero& nib) {
    const MissionDef_G& record = *ScriptMgr().GetMission("GARDEN", "MISSION_PUSHLIFT1");
    return Begin(play, nib, "MISSION_PUSHLIFT1", record) && HammerUntil(
                                                                play, nib, [&] { return record.IsWon(); }, 20);
}
