/// What holds for every text of the disc, in each language: the font has its letters, it fits where it is shown, and a
/// translation keeps the signs of the first language.
#pragma once

#include "Font.h"
#include "Fonts_Z.h"

class TextRules {
public:
    TextRules(const PaintedFont& newFont, const DiscContents& newDisc, s32 language);

    /// The rest of the line is that text.
    void Check(s32 number, SourceLine& line) const;

private:
    /// A rectangle of a screen that is 640 wide, and how large a text is written there.
    struct Place {
        const char* name;
        f32 width, height, size;
    };
    const Place& GetPlace(s32 number) const;
    /// Without blanks, and longer than a line; else empty.
    std::string FindLongWord(std::string_view page, const Place& place) const;
    bool Fits(std::string_view page, const Place& place) const;

    const Letters& letters;
    const DiscContents& disc;
    Fonts_Z font; ///< its keys in the place of its buttons, which are narrower
};

/// A mistake when the font can't write what the program itself says in the disc's languages.
void CheckPhrases(const Letters& letters, const Declarations& declared, Mistakes& mistakes);
