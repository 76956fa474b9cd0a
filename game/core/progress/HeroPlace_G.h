/// The place where the hero continues. Its level is -1 when there is no such place, or this disc doesn't have the
/// level.
#pragma once

#include "Math_Z.h"
#include "String_Z.h"

struct HeroPlace_G {
    /// The position for a level that he hasn't reached yet. Nobody can stand there, so he begins at the level's start.
    static constexpr Vec3f AtStart = {0, -1e5f, 0};

    Vec3f position = VEC3F_NULL;
    Quat rotation = QUAT_NULL;
    s32 level = -1;
    String_Z<32> startBase; ///< with AtStart: the end of the name of his starting node, such as "_DOOR"
};
