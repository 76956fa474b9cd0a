/// Gives each object of a class a number. Console lines and menus use it to name the object: "StartMission 12 TRUE".
/// A number is never 0 and never used again. So a line that runs after its object was deleted can't reach another
/// object by mistake.
///
///     class MissionDef_G : public Numbered_G<MissionDef_G> { ... };
///     MissionDef_G* mission = MissionDef_G::FromNumber(console.GetParamInt(1));
#pragma once

#include "NumberTypes.h"

/// All classes share one count, so objects of two classes never have the same number.
inline constinit s32 lastNumberGiven = 0;

template <class T>
class Numbered_G {
public:
    s32 GetNumber() const { return number; }
    /// The object with that number. Null when there is none, or it has been deleted.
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
