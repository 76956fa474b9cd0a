/// Plays the program like a player who knows the way, with the controller alone. If the environment variable PICTURES
/// names a folder, each mission leaves a strip of pictures there, and each arrival in a level one picture.
#pragma once

#include "Hero.h"
#include "MenuPlayer.h"
#include "SampleDisc.h"

class Walkthrough {
public:
    /// Starts in the menu. Another level is useful to try a single part of the way.
    explicit Walkthrough(const char* level = "MENU02") : play(level) {}

    /// Replaces the memory card with this folder, which must exist until the program has ended.
    void PlugIn(const TemporaryFolder& card);
    /// Reads texts, watches cutscenes and answers questions with yes, until Nib stands still and nothing more comes up.
    bool ReadOn();
    /// Walks from one place to the next, and reads the texts that come up on the way.
    bool Walk(std::initializer_list<Place> way);
    /// Walks into a volume that shows a text, and reads it.
    bool StepInto(const Place& volume);
    /// Walks through the door to that level.
    bool Enter(const char* level);
    /// Waits until he is in that level, however he gets there.
    bool Arrive(const char* level);
    /// Plays a mission of this level. False when `playIt` doesn't win it, or when it was won before.
    bool Win(const char* mission, bool (*playIt)(LevelPlay&, Hero&));
    bool Win(const char* mission, bool (*playIt)(Walkthrough&));
    /// Presses Z to open the page that says what is left to do, closes it again, and answers its text.
    std::string ReadInfos();

    friend std::ostream& operator<<(std::ostream& out, const Walkthrough& game);

    LevelPlay play;
    Hero nib{play};
    MenuPlayer menu{play};

private:
    template <class PlayIt>
    bool Film(const char* mission, PlayIt playIt);
};
