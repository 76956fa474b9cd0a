/// Where the hero goes on, and in which level; -1: in none that this disc has.
#pragma once

#include "Math_Z.h"

struct HeroPlace_G {
    Vec3f position = VEC3F_NULL;
    Quat rotation = QUAT_NULL;
    s32 level = -1;
};
