/// A font: characters on pictures, found by their UTF-8 code. Draws texts and tells how much room they take.
///
/// Codes in a text, which show nothing themselves: '~' and '|'; '^' and the three characters behind it; '§' and three
/// digits, which scale what follows in percent. '²' is drawn as a space.
///
/// The characters up to LastIcon are little pictures: a controller's buttons. A font may have more sets of them, for
/// who plays with the keyboard: the keys that stand in for the buttons, and those that are called otherwise on the
/// keyboards of a language, or where A and Z have changed places with Q and W.
#pragma once

#include "HashTable_Z.h"
#include "Language_Z.h"
#include "Material_Z.h"

/// A character and the rectangle that shows it, in texels of its page.
struct CharDesc_Z {
    u32 page = 0;
    f32 offset = 0; ///< pixels from the pen down to its top
    f32 x0 = 0, y0 = 0, x1 = 0, y1 = 0;
};
struct FontGlyphHash_Z : CharDesc_Z {
    u32 code = 0; ///< see GetUTF8CharCode
    u32 HashBase() const { return code; }
};

/// How a text is drawn. Positions are pixels from the active viewport's corner on.
struct FontParam_Z {
    const char* text = "";
    bool outline = false;
    f32 outlineOffset = 1; ///< pixels
    Color outlineColor = {0, 0, 0, 1};
    f32 clipTop = -1, clipBottom = -1; ///< the text is cut off there, when both are 0 or more
    f32 x = 0, y = 0;
    Color topColor = {0.5f, 0.5f, 0.5f, 1},
          bottomColor = {0.5f, 0.5f, 0.5f, 1}; ///< of each character; 0.5: as its page has it
    f32 scale = 1;
    f32 sizeFactor = 1; ///< changed by the codes of the text
    f32 depth = 0;
    f32 penX = 0, penY = 0; ///< where the text ended
};

class Fonts_Z : public ResourceObject_Z {
public:
    static constexpr u32 LastIcon = 19;
    /// How much further on a set of keys is; no character's code lies between 0x80 and 0xC280.
    static constexpr u32 KeyIcons = 0x100, FrenchLetters = KeyIcons * (1 + LANG_COUNT);
    static constexpr u32 GetKeyIcons(s32 language) { return KeyIcons * u32(1 + language); }

    /// Bytes of the character, by its first byte: 1 to 4.
    static u32 GetUTF8CharBytes(const char* text);
    /// The bytes of the character as one number, the first one highest; 1 for what isn't UTF-8.
    static u32 GetUTF8CharCode(const char* text);

    void Load(DataReader_Z& in) override;
    void EndLoad() override;
    void AfterEndLoad() override;
    bool MarkHandles() override;

    /// False when the font doesn't have the character.
    bool GetCharDesc(const char* character, CharDesc_Z& out) const;
    Material_Z* GetPage(u32 page) const;
    // Whole pixels at scale 1.
    /// -1 when the font doesn't have the character.
    s32 GetSizeChar(const char* character) const;
    s32 GetSizeStr(const char* text) const;
    /// From where to where the characters reach below the pen; an empty text gives 1024 and -1.
    void GetSizeYStr(const char* text, s32& top, s32& bottom) const;

    /// One line. What is missing in the font is left out.
    void DrawString(FontParam_Z& param) const;
    void DrawString(const char* text, s32 x, s32 y, const Color& top, const Color& bottom, f32 scale, f32 depth) const;

private:
    const FontGlyphHash_Z* FindGlyph(u32 code) const;

    HashTableBase_Z<FontGlyphHash_Z> glyphs;
    DynArray_Z<Link_Z<Material_Z>, 4> pages;
};
using Fonts_ZHdl = Handle_Z<Fonts_Z>;
