/// What the start-up script defines for the menus: languages, levels, movies, briefings, party games.
#pragma once

#include "Memory_Z.h"

struct MenuDefinitions_G : public HeapObject_Z {
    // To build: the lists.
};
