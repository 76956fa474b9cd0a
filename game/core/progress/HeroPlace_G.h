/// The place where the hero continues. Its level is -1 when there is no such place, or this disc doesn't have the
/// level.
#pragma once

#include "Math_Z.h"

struct HeroPlace_G {
    Vec3f position = VEC3F_NULL;
    Quat rotation = QUAT_NULL;
    s32 level = -1;
};
