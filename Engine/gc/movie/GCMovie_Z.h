/// Movies from the disc.
#pragma once

#include "Movie_Z.h"

class GCMovie_Z : public Movie_Z {
    // To build: the movie player.
};
