/*
 * Reads the menu of the first game and works it with button presses. Nothing about the menu is
 * kept between calls: text, lines and selection are looked up anew, since any press may change
 * them. Choose waits with UntilOpen before it presses anything.
 */
#include "MenuPlayer.h"
#include "GlobalInGameDatas_G.h"
#include "Phrase.h"
#include <algorithm>

// Needs a menu manager, so callers make sure first that a menu is open.
static const MenuBox& Box() { return MenuManager_G::OfFirstGame()->GetBox(); }

bool MenuPlayer::IsOpen() { return MenuManager_G::OfFirstGame() && MenuManager_G::OfFirstGame()->IsOpen(); }

std::string MenuPlayer::Text() { return IsOpen() ? Box().text.Get() : ""; }

std::vector<std::string> MenuPlayer::Lines() {
    std::vector<std::string> labels;
    for (s32 line = 0; IsOpen() && line < Box().lines.GetSize(); ++line)
        labels.push_back(Box().lines[line].label.Get());
    return labels;
}

bool MenuPlayer::UntilOpen() {
    constexpr s32 FramesUntilFelt = 1; // a menu that has just opened doesn't react earlier
    return play.Until([] { return !Lines().empty() && Hud()->GetFadeState() == FADE::None; }) &&
           play.Frames(FramesUntilFelt) && play.Until([] { return MenuManager_G::OfFirstGame()->IsListening(); });
}

void MenuPlayer::Press(u16 buttons, u32 port) {
    constexpr s32 FramesUntilFelt = 3;
    pressPadButtons(port, buttons);
    play.Frames(FramesUntilFelt);
    releasePadButtons(port, buttons);
    // The pause after the release lets the next press count as a new one.
    play.Frames(FramesUntilFelt);
}

bool MenuPlayer::Choose(const std::string& line) {
    if (!play.Until([&] { return std::ranges::count(Lines(), line) > 0; }) || !UntilOpen()) return false;
    if (Box().waitsForPad) Press(PadButton::A);
    // One try for each line, so the selection goes round once at most, and a menu that closes ends
    // the search.
    for (size_t left = Lines().size(); left > 0 && IsOpen(); --left) {
        if (line == Box().lines[Box().selected].label.Get()) return Press(PadButton::A), true;
        Press(PadButton::Down);
    }
    return false;
}

bool MenuPlayer::ChooseExtra(const std::string& line) { return Choose(Say(Phrase::Extras)) && Choose(line); }

bool MenuPlayer::GoAhead() {
    // Labels that aren't there are skipped, so having nothing to answer is a success. One call can
    // answer a question and then turn the page that follows.
    for (const char* line : {Say(Phrase::Yes), Say(Phrase::More), Say(Phrase::GoOn)})
        if (std::ranges::count(Lines(), line) > 0 && !Choose(line)) return false;
    return true;
}
