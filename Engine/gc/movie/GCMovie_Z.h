/// The console's movie player. It gives the movie kit memory from the heap, and adds the command "PlayCautionMovie".
/// This plays a movie with warnings to the player, which is meant for the start of the program.
#pragma once

#include "Movie_Z.h"

class GCMovie_Z final : public Movie_Z {
public:
    bool Init() override;
    void Shut() override;
};

/// The path of the movie that "PlayCautionMovie" plays in a language (LanguageEnum_Z). `isPal`: in the 50 Hz region.
String_Z<64> GetCautionMoviePath(s32 language, bool isPal);
