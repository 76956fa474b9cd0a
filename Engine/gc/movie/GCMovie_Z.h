/// The console's movie player: lends the movie kit the heap, and knows the caution that is shown at the start.
#pragma once

#include "Movie_Z.h"

class GCMovie_Z final : public Movie_Z {
public:
    bool Init() override;
    void Shut() override;
};

/// For a language (LanguageEnum_Z), in the 50 Hz region or elsewhere.
String_Z<64> GetCautionMoviePath(s32 language, bool isPal);
