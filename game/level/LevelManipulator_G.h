/// Watches over the play in a level, frame by frame.
#pragma once

#include "Manipulator_Z.h"

class LevelManipulator_G : public Manipulator_Z {
public:
    void Update(f32 dt) override {}
    // To build: the end of movies, the watch on fades, help for who keeps failing.
};
