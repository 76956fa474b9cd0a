/// A font: pictures of characters, found by their UTF-8 code. It draws texts and measures them.
///
/// Some characters have a special meaning:
/// - '§' and the three digits after it scale the rest of the text, in percent.
/// - '~', '|', and '^' with the three bytes after it are skipped. The HUD uses them for line breaks and colours.
/// - '²' is drawn as a space.
///
/// The characters up to LastIcon are icons of a controller's buttons. For players at the keyboard, a font may have more
/// sets of icons, which show the keys instead: one for all keyboards (KeyIcons), one for each language in which some
/// keys have other names (GetKeyIcons), and one for keyboards on which A has changed places with Q, and Z with W
/// (FrenchLetters).
#pragma once

#include "HashTable_Z.h"
#include "Language_Z.h"
#include "Material_Z.h"

/// A character: a rectangle of a page, in texels.
struct CharDesc_Z {
    u32 page = 0;
    f32 offset = 0; ///< pixels from the pen down to the top of the character
    f32 x0 = 0, y0 = 0, x1 = 0, y1 = 0;
};
struct FontGlyphHash_Z : CharDesc_Z {
    u32 code = 0; ///< see GetUTF8CharCode
    u32 HashBase() const { return code; }
};

/// How a text is drawn. Positions are pixels from the top left corner of the active viewport.
struct FontParam_Z {
    const char* text = "";
    bool outline = false;
    f32 outlineOffset = 1; ///< pixels
    Color outlineColor = {0, 0, 0, 1};
    /// Only what is between these two heights is drawn. If one of them is negative, everything is.
    f32 clipTop = -1, clipBottom = -1;
    f32 x = 0, y = 0;
    Color topColor = {0.5f, 0.5f, 0.5f, 1},
          bottomColor = {0.5f, 0.5f, 0.5f, 1}; ///< of each character; 0.5 shows the page's own colour
    f32 scale = 1;
    f32 sizeFactor = 1; ///< changed by the '§' codes of the text
    f32 depth = 0;
    f32 penX = 0, penY = 0; ///< where the text ended
};

class Fonts_Z : public ResourceObject_Z {
public:
    static constexpr u32 LastIcon = 19;
    /// Each of these numbers stands for a set of key icons. To get the code of a key's icon, add the number to the code
    /// of the button's icon that it replaces. No letter has such a code.
    static constexpr u32 KeyIcons = 0x100, FrenchLetters = KeyIcons * (1 + LANG_COUNT);
    static constexpr u32 GetKeyIcons(s32 language) { return KeyIcons * (1 + u32(language)); }

    /// How many bytes the character has, 1 to 4, judging by its first byte.
    static u32 GetUTF8CharBytes(const char* text);
    /// The bytes of the character as one number, with the first byte as the highest. 1 when the first byte can't begin
    /// a character, or the text ends within it.
    static u32 GetUTF8CharCode(const char* text);

    void Load(DataReader_Z& in) override;
    void EndLoad() override;
    void AfterEndLoad() override;
    bool MarkHandles() override;

    /// False when the font doesn't have the character.
    bool GetCharDesc(const char* character, CharDesc_Z& out) const;
    Material_Z* GetPage(u32 page) const;
    // Sizes in whole pixels, at scale 1.
    /// -1 when the font doesn't have the character.
    s32 GetSizeChar(const char* character) const;
    s32 GetSizeStr(const char* text) const;
    /// Where the text begins and ends vertically, in pixels below the height at which it is drawn. If it has no
    /// characters, `top` is 1024 and `bottom` -1.
    void GetSizeYStr(const char* text, s32& top, s32& bottom) const;

    /// Draws one line of text. Characters that the font doesn't have are left out.
    void DrawString(FontParam_Z& param) const;
    void DrawString(const char* text, s32 x, s32 y, const Color& top, const Color& bottom, f32 scale, f32 depth) const;

private:
    const FontGlyphHash_Z* FindGlyph(u32 code) const;

    HashTableBase_Z<FontGlyphHash_Z> glyphs;
    DynArray_Z<Link_Z<Material_Z>, 4> pages;
};
using Fonts_ZHdl = Handle_Z<Fonts_Z>;
