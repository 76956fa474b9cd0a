/// The console's movie player. It gives the movie kit memory from the heap, and adds a command that plays the caution
/// movie.
#pragma once

#include "Movie_Z.h"

class GCMovie_Z final : public Movie_Z {
public:
    bool Init() override;
    void Shut() override;
};

/// The caution movie for a language (LanguageEnum_Z). `isPal`: in the 50 Hz region.
String_Z<64> GetCautionMoviePath(s32 language, bool isPal);
