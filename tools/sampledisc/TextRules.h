/// Checks the texts of the disc in one language: the font must have their letters, they must fit where they are shown,
/// and a translation must have all colours, buttons and values of the first language.
#pragma once

#include "Font.h"
#include "Fonts_Z.h"

class TextRules {
public:
    TextRules(const PaintedFont& newFont, const DiscContents& newDisc, s32 language);

    /// Checks the text with this number. The rest of the line is the text itself.
    void Check(s32 number, SourceLine& line) const;

private:
    /// Where a text is shown: the room for it, on a screen that is 640 wide, and the size of its letters.
    struct Place {
        const char* name;
        f32 width, height, size;
    };
    const Place& GetPlace(s32 number) const;
    /// The first word that is too long for a line; empty when there is none.
    std::string FindLongWord(std::string_view page, const Place& place) const;
    bool Fits(std::string_view page, const Place& place) const;

    const Letters& letters;
    const DiscContents& disc;
    Fonts_Z font; ///< measures texts, with keyboard keys in place of the pad's buttons, because some keys are wider
};

/// Reports a mistake if the font lacks letters of the program's own phrases, in any language of the disc.
void CheckPhrases(const Letters& letters, const Declarations& declared, Mistakes& mistakes);
