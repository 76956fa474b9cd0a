/// The place where the hero continues, and its level; -1 for a level that this disc doesn't have.
#pragma once

#include "Math_Z.h"

struct HeroPlace_G {
    Vec3f position = VEC3F_NULL;
    Quat rotation = QUAT_NULL;
    s32 level = -1;
};
