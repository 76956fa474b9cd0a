#include "GCMovie_Z.h"
#include "Console_Z.h"
#include "Globals_Z.h"
#include "Language_Z.h"
#include "Region_Z.h"
#include "movie_kit.h"

String_Z<64> GetCautionMoviePath(s32 language, bool isPal) {
    constexpr const char* Countries[LANG_COUNT] = {"JP", nullptr, "FR", "ES", "DE", "IT", "NL", nullptr};
    const char* country = language >= 0 && language < LANG_COUNT ? Countries[language] : nullptr;
    if (!country) country = isPal ? "UK" : "US";
    String_Z<64> path;
    path.Sprintf("VIDEOS\\%s\\Caution_%s", isPal ? "PAL" : "NTSC", country);
    return path;
}

static bool PlayCautionMovie() {
    gData.MovieMgr->Play(GetCautionMoviePath(GetLanguage(false), IsPalRegion()),
                         MovieFlag::SkipLate | MovieFlag::SkipAtOnce);
    return true;
}

bool GCMovie_Z::Init() {
    if (!Movie_Z::Init()) return false;
    gData.Cons->AddCommand("PlayCautionMovie", PlayCautionMovie);
    // Take memory from the top of the largest free block, so that a short movie leaves no gap between blocks that stay.
    BinkSetMemory([](u32 size) { return Z_AllocEnd(size); }, Z_Free);
    return true;
}

void GCMovie_Z::Shut() {
    Movie_Z::Shut();
    BinkSetMemory(nullptr, nullptr);
}
