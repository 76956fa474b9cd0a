/// The console's movie player. It makes movie_kit.h take its memory from the engine's heap, and adds the command
/// "PlayCautionMovie". The command plays a movie with warnings, which is meant for the start of the program.
#pragma once

#include "Movie_Z.h"

class GCMovie_Z final : public Movie_Z {
public:
    bool Init() override;
    void Shut() override;
};

/// The path of the movie that "PlayCautionMovie" plays in a language (LanguageEnum_Z). `isPal`: in the 50 Hz region.
String_Z<64> GetCautionMoviePath(s32 language, bool isPal);
