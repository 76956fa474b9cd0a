/*
 * Steers Nib and the menus through the running game and answers each step with a bool, so that
 * callers can chain steps with && and stop at the first that fails. He moves until he arrives or
 * until a menu, a wait of the console or a fade interrupts him; ReadOn then clears the
 * interruption and waits for him to stand still. Walks, entrances and missions end in ReadOn, so
 * when one returns true, the next can begin without a text in its way.
 */
#include "Walkthrough.h"
#include "Console_Z.h"
#include "GlobalInGameDatas_G.h"
#include "LevelData_G.h"
#include "MissionDef_G.h"
#include "ScriptManager_G.h"
#include "Strip.h"
#include "memory_card.h"
#include <algorithm>
#include <ostream>

namespace {

std::string LevelName() {
    const LevelData_G* level = CurrentLevel();
    return level ? level->LevelName.Get() : "";
}

bool IsInterrupted() {
    return MenuPlayer::IsOpen() || gData.Cons->IsFlagEnable(ConsoleFlag::Wait) || Hud()->GetFadeState() != FADE::None;
}

} // namespace

void Walkthrough::PlugIn(const TemporaryFolder& card) {
    pullCard(0);
    play.Frames(2);
    insertCard(0, card.path);
    play.Seconds(0.5f);
}

bool Walkthrough::ReadOn() {
    constexpr s32 FramesUntilText = 6; // the console may take this long to run the line that shows a text
    nib.LetGo();
    s32 calm = 0;
    for (s32 left = Play::FramesIn(45); left > 0 && play.Frame(); --left) {
        calm = !IsInterrupted() && nib.Stands()() ? calm + 1 : 0;
        // A new interruption or a movement sets the count back to zero, so it takes seven calm
        // frames in a row, one more than the console may need.
        if (calm > FramesUntilText) return true;
        if (!menu.GoAhead()) return false;
    }
    return false;
}

bool Walkthrough::Walk(std::initializer_list<Place> way) {
    constexpr f32 Near = 0.15f;
    for (const Place& place : way) {
        const auto isThere = nib.IsNear(place, Near);
        for (s32 texts = 0; !isThere(); ++texts) {
            nib.SteerTo(place);
            // At a distance of 4, this allows 3 + 2 * 4 = 11 seconds. After a text, Nib is steered
            // again with a new limit; the fifth try for the same place fails.
            const s32 limit = Play::FramesIn(3 + 2 * nib.DistanceTo(place));
            if (texts > 3 || !play.Until([&] { return isThere() || IsInterrupted(); }, limit)) return false;
            if (IsInterrupted() && !ReadOn()) return false;
        }
    }
    return ReadOn();
}

bool Walkthrough::StepInto(const Place& volume) {
    nib.SteerTo(volume);
    return play.Until(IsInterrupted) && ReadOn();
}

bool Walkthrough::Enter(const char* level) {
    nib.SteerTo(level);
    return play.Until(IsInterrupted) && ReadOn() && Arrive(level);
}

bool Walkthrough::Arrive(const char* level) {
    if (!play.Until([&] { return LevelName() == level; }) || !ReadOn()) return false;
    play.Look(std::string("in_") + level);
    return true;
}

template <class PlayIt>
bool Walkthrough::Film(const char* mission, PlayIt playIt) {
    const MissionDef_G* record = ScriptMgr().GetMission(LevelName().c_str(), mission);
    // A mission won earlier is refused, since IsWon would then be true at the end whatever
    // `playIt` had done.
    if (!record || record->IsWon()) return false;
    const Strip film(play, LevelName() + "_" + mission, 30);
    return playIt() && ReadOn() && record->IsWon();
}

bool Walkthrough::Win(const char* mission, bool (*playIt)(LevelPlay&, Hero&)) {
    return Film(mission, [&] { return playIt(play, nib); });
}

bool Walkthrough::Win(const char* mission, bool (*playIt)(Walkthrough&)) {
    return Film(mission, [&] { return playIt(*this); });
}

std::string Walkthrough::ReadInfos() {
    menu.Press(Pad::Z);
    if (!menu.UntilOpen()) return "";
    const std::string text = MenuPlayer::Text();
    play.Look("infos_" + LevelName());
    menu.Press(Pad::B);
    return ReadOn() ? text : "";
}

std::ostream& operator<<(std::ostream& out, const Walkthrough& game) {
    out << "in " << LevelName() << " " << game.nib << '\n' << MenuPlayer::Text();
    for (const std::string& line : MenuPlayer::Lines()) out << " [" << line << "]";
    return out << '\n' << game.play.complaints;
}
