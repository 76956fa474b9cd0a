/// Uses the menus with a controller, and finds their lines by what they say.
///     MenuPlayer menu(play);
///     ASSERT_TRUE(menu.UntilOpen() && menu.Choose("New game"));
#pragma once

#include "MenuManager_G.h"
#include "Play.h"
#include "controllers.h"

class MenuPlayer {
public:
    explicit MenuPlayer(Play& newPlay) : play(newPlay) {}

    static bool IsOpen();
    // What the open menu says; empty when none is open.
    static std::string Text();
    static std::vector<std::string> Lines();

    /// Waits until a menu is open, has faded in and has lines to choose.
    bool UntilOpen();
    /// Presses the buttons and lets them go.
    void Press(u16 buttons, u32 port = 0);
    /// Moves to that line and presses A. If the menu still waits for a player's controller, A registers this one first.
    /// False when the line can't be reached.
    bool Choose(const std::string& line);
    /// Chooses a line of the "Extras", the page with the disc's levels and movies.
    bool ChooseExtra(const std::string& line);
    /// Answers a question with yes, and turns the page of a text, if one is open. False when the menu doesn't react.
    bool GoAhead();

private:
    Play& play;
};
