/// Works the menus with the first controller, by what their lines say.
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
    // Of the menu that is open; empty without one.
    static std::string Text();
    static std::vector<std::string> Lines();

    /// Until one is open, has faded in and has lines to choose.
    bool UntilOpen();
    /// Down and up again.
    void Press(u16 buttons, u32 port = 0);
    /// Takes the controller if nobody has, moves to that line and presses A. False when it doesn't come to be there.
    bool Choose(const std::string& line);
    /// The same on the page where the main box keeps the disc's levels and movies.
    bool ChooseExtra(const std::string& line);
    /// Says yes to a question and turns the page of a text, if one is open. False when the menu doesn't take it.
    bool GoAhead();

private:
    Play& play;
};
