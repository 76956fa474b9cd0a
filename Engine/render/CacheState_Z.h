/// How full a pool or cache is; the statistics on the screen show it.
#pragma once

#include "NumberTypes.h"

struct CacheState_Z {
    s32 total = 0;
    s32 used = 0;
    s32 peak = 0;
};
