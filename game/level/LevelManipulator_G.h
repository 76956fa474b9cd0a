/// Watches over the play in a level, frame by frame.
#pragma once

#include "Manipulator_Z.h"

/// What the player has failed at.
enum class Setback : s32 { Fight, Mission, Skill };

class LevelManipulator_G : public Manipulator_Z {
public:
    void Update(f32 dt) override {}
    /// It counts so much, and less and less for that many seconds.
    static void AddNewDifficultyEvent(Setback type, f32 value, f32 seconds) {}
    static f32 GetDifficulty() { return 0; }
    // To build: the end of movies, the watch on fades, help for who keeps failing.
};
