/// While one lives, all texts are read and checked, but pictures stay empty, sounds silent and movies unmade, which
/// take most of the time: so an author hears of a mistake at once.
#pragma once

class Draft {
public:
    Draft() { isMade = true; }
    ~Draft() { isMade = false; }
    Draft(const Draft&) = delete;

    static bool IsMade() { return isMade; }

private:
    static inline bool isMade = false;
};
