/// Something to break.
#pragma once

struct LevelBits_G;

class IT_Break {
public:
    static void ResetAll() {}
    static void SetBreakFromSave(const LevelBits_G& broken) {}
    // To build: the breakable.
};
