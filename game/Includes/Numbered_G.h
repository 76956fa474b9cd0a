/// Gives each object of a class a number by which console lines and menus name it: "StartMission 12". The number is
/// never 0 and never used again, so a line that comes too late finds nothing.
///
///     class MissionDef_G : public Numbered_G<MissionDef_G> { ... };
///     MissionDef_G* mission = MissionDef_G::FromNumber(console.GetParamInt(1));
#pragma once

#include "NumberTypes.h"

/// One count for all classes: a number doesn't name things of two kinds.
inline constinit s32 lastNumberGiven = 0;

template <class T>
class Numbered_G {
public:
    s32 GetNumber() const { return number; }
    /// Null when there is none, or no longer.
    static T* FromNumber(s32 wanted) {
        Numbered_G* found = newest;
        while (found && found->number != wanted) found = found->older;
        return static_cast<T*>(found);
    }

protected:
    Numbered_G() {
        if (older) older->newer = this;
        newest = this;
    }
    Numbered_G(const Numbered_G&) = delete;
    Numbered_G& operator=(const Numbered_G&) = delete;
    ~Numbered_G() {
        (newer ? newer->older : newest) = older;
        if (older) older->newer = newer;
    }

private:
    static inline constinit Numbered_G* newest = nullptr;
    const s32 number = ++lastNumberGiven;
    Numbered_G *older = newest, *newer = nullptr;
};
