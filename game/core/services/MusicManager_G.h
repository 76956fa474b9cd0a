/// Goes from tune to tune.
#pragma once

#include "Manipulator_Z.h"

class MusicManager_G : public Manipulator_Z {
public:
    void Update(f32 dt) override {}
    s32 AddMusicName(const char* name) { return 0; }
    void SetMusicZone(s32 tune) {}
    // To build: tunes and jingles.
};
