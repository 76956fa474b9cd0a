/// Things that appear, go and move when something has happened.
#pragma once

#include "LevelService_G.h"

class IT_Condition : public LevelService_G {
    // To build: the conditions.
};
