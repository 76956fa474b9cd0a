/*
 * Turns the English name of a key into its printed label, by phrase for named keys and letter by
 * letter for French keyboards.
 */
#include "KeyName.h"
#include "Language_Z.h"
#include "Phrase.h"
#include <algorithm>
#include <string_view>

String_Z<16> GetKeyName(const char* key, s32 language, bool hasFrenchLetters) {
    for (const Phrase named : {Phrase::SpaceKey, Phrase::ShiftKey, Phrase::CtrlKey, Phrase::EscapeKey})
        if (std::strcmp(Say(named, LangEnglish), key) == 0) return String_Z<16>(Say(named, language));

    String_Z<16> name(key);
    // Only names made up of capitals are changed; one like "Space" stays whole.
    const bool isLetters = std::all_of(key, key + std::strlen(key), [](char c) { return c >= 'A' && c <= 'Z'; });
    if (!hasFrenchLetters || !isLetters) return name;
    constexpr std::string_view Others = "AQZW", French = "QAWZ";
    // "WASD" becomes "ZQSD".
    for (char* letter = name.Get(); *letter; ++letter)
        if (const size_t at = Others.find(*letter); at != Others.npos) *letter = French[at];
    return name;
}
