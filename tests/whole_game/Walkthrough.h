/// One run of the program in the hands of a player who knows the way. He has the controller and nothing else.
/// With PICTURES set, each mission leaves a strip there, and each arrival a picture.
#pragma once

#include "Hero.h"
#include "MenuPlayer.h"
#include "SampleDisc.h"

class Walkthrough {
public:
    /// In another level, to try one leg of the way by itself.
    explicit Walkthrough(const char* level = "MENU02") : play(level) {}

    /// A memory card that outlives the run, in the place of the one that it began with.
    void PlugIn(const TemporaryFolder& card);
    /// Reads texts, watches cutscenes and says yes, until Nib stands and nothing more comes.
    bool ReadOn();
    /// From one place to the next, reading what comes up on the way.
    bool Walk(std::initializer_list<Place> way);
    /// Walks into a volume that has something to say, and reads it.
    bool StepInto(const Place& volume);
    /// Through the door that leads to that level.
    bool Enter(const char* level);
    /// Until he is in that level, whatever takes him there.
    bool Arrive(const char* level);
    /// Plays a mission of this level, which must be won by that and not before.
    bool Win(const char* mission, bool (*playIt)(LevelPlay&, Hero&));
    bool Win(const char* mission, bool (*playIt)(Walkthrough&));
    /// What the page behind Z says.
    std::string ReadInfos();

    friend std::ostream& operator<<(std::ostream& out, const Walkthrough& game);

    LevelPlay play;
    Hero nib{play};
    MenuPlayer menu{play};

private:
    template <class PlayIt>
    bool Film(const char* mission, PlayIt playIt);
};
