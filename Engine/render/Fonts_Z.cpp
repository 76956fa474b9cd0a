/*
 * Reads fonts from their records, and measures and draws text with them. A font is a table of
 * characters, found by code, and a list of materials whose pictures hold the letters. Measuring
 * and drawing a string both go through TextReader, which turns bytes into codes and leaves out the
 * control codes, and then through FindGlyph, which may swap a button icon for a picture of a key.
 * Loading takes three steps: Load reads the record, EndLoad connects the pages, and AfterEndLoad
 * prepares their pictures.
 */
#include "Fonts_Z.h"
#include "Globals_Z.h"
#include "InputPlatForm_Z.h"
#include "Renderer_Z.h"
#include <algorithm>

// ---- Reading texts

u32 Fonts_Z::GetUTF8CharBytes(const char* text) {
    // The first byte alone gives the length: 0xC2 & 0xE0 is 0xC0, so 2 bytes. A stray byte that
    // can't start a character counts as 1, so a reader still moves on.
    const u8 first = u8(*text);
    if ((first & 0xE0) == 0xC0) return 2;
    if ((first & 0xF0) == 0xE0) return 3;
    if ((first & 0xF8) == 0xF0) return 4;
    return 1;
}

u32 Fonts_Z::GetUTF8CharCode(const char* text) {
    // Must not be 0, because TextReader takes 0 for the end of the text and would drop everything
    // after a damaged character.
    constexpr u32 NoCharacter = 1;
    const u32 bytes = GetUTF8CharBytes(text);
    if (bytes == 1) return u8(*text) < 0x80 ? u8(*text) : NoCharacter;
    u32 code = 0;
    for (u32 i = 0; i < bytes; ++i) {
        if (!text[i]) return NoCharacter; // the text ends within the character
        // Joins the raw bytes and doesn't decode them: '§', the bytes C2 A7, becomes 0xC2A7 and
        // not 0xA7. The codes in the font's record have to use the same form.
        code = code << 8 | u8(text[i]);
    }
    return code;
}

namespace {
enum : u32 { SizeCode = 0xC2A7, SpaceCode = 0xC2B2 }; // '§' and '²'

/// Goes through the characters that a text shows.
class TextReader {
public:
    // Keeps the pointer without a copy, so the text must not be null and must outlive the reader.
    explicit TextReader(const char* text) : at(text) {}

    /// The code of the next character; 0 at the end.
    u32 Next() {
        while (const u32 code = Fonts_Z::GetUTF8CharCode(at)) {
            Skip(Fonts_Z::GetUTF8CharBytes(at));
            if (code == '~' || code == '|') continue;
            if (code == '^') {
                // The three bytes after '^' belong to the code and aren't shown.
                Skip(3);
            } else if (code == SizeCode) {
                ReadSize();
            } else {
                return code;
            }
        }
        return 0;
    }
    /// Set by the size codes.
    f32 sizeFactor = 1;

private:
    /// Skips this many bytes, but never goes past the end.
    void Skip(u32 bytes) {
        for (; bytes > 0 && *at; --bytes) ++at;
    }
    void ReadSize() {
        s32 percent = 0, digits = 0;
        // "§150" sets the factor to 1.5 and "§050" to 0.5. With fewer than three digits the factor
        // stays as it was, but three bytes are skipped all the same. The closing zero isn't a
        // digit, so the loop can't run past the end.
        for (; digits < 3 && at[digits] >= '0' && at[digits] <= '9'; ++digits)
            percent = percent * 10 + at[digits] - '0';
        if (digits == 3) sizeFactor = f32(percent) / 100;
        Skip(3);
    }

    const char* at;
};
} // namespace

// ---- The record

/// Characters: code, page, offset, rectangle; the materials of the pages.
void Fonts_Z::Load(DataReader_Z& in) {
    // Seven values of 4 bytes each; it has to change along with the reads below.
    constexpr u32 GlyphSize = 28;
    glyphs.Flush();
    pages.Flush();
    u32 lastPage = 0;
    for (s32 left = in.Count(GlyphSize); left > 0; --left) {
        FontGlyphHash_Z glyph;
        glyph.code = in.U32();
        glyph.page = in.U32();
        glyph.offset = in.F32();
        glyph.x0 = in.F32();
        glyph.y0 = in.F32();
        glyph.x1 = in.F32();
        glyph.y1 = in.F32();
        glyphs.Insert(glyph);
        lastPage = Max(lastPage, glyph.page);
    }
    ::LoadLinks(pages, in);
    // The pages follow the characters in the record, so page numbers can be checked only now, and
    // the highest stands for all. Without characters lastPage is still 0, which would wrongly
    // reject a font that has no pages.
    if (glyphs.GetCount() > 0 && lastPage >= u32(pages.GetSize()))
        in.Fail("a character stands on a page that isn't there");
}

void Fonts_Z::EndLoad() {
    ResourceObject_Z::EndLoad();
    UpdateLinks(pages);
}

void Fonts_Z::AfterEndLoad() {
    // Needs the links that EndLoad has updated. Only picture 0 of each material is prepared, the
    // one DrawString uses.
    for (const Link_Z<Material_Z>& page : pages)
        if (const Material_Z* material = page.Get())
            if (Bitmap_Z* picture = material->GetBitmap(0).Get()) picture->SetLetters();
}

bool Fonts_Z::MarkHandles() {
    if (!ResourceObject_Z::MarkHandles()) return false;
    // Without these marks the garbage collection could delete pages that the font still needs.
    for (const Link_Z<Material_Z>& page : pages) page.MarkHandles();
    return true;
}

// ---- Measuring

Material_Z* Fonts_Z::GetPage(u32 page) const { return page < u32(pages.GetSize()) ? pages[s32(page)].Get() : nullptr; }

const FontGlyphHash_Z* Fonts_Z::FindGlyph(u32 code) const {
    if (code <= LastIcon && gData.InputMgr && gData.InputMgr->AreKeysShown()) {
        const u32 own = GetKeyIcons(GetLanguage(false));
        // Each set of key pictures lies at its own distance from the icon codes. The order is
        // French letters if the keyboard has them, the language's own set, then the general one.
        // If none has the key, the plain icon below is used.
        for (const u32 keys : {gData.InputMgr->HasFrenchLetters() ? FrenchLetters : own, own, KeyIcons})
            if (const FontGlyphHash_Z* key = glyphs.Find(code + keys)) return key;
    }
    return glyphs.Find(code);
}

bool Fonts_Z::GetCharDesc(const char* character, CharDesc_Z& out) const {
    const FontGlyphHash_Z* glyph = FindGlyph(GetUTF8CharCode(character));
    if (glyph) out = *glyph;
    return glyph != nullptr;
}

s32 Fonts_Z::GetSizeChar(const char* character) const {
    CharDesc_Z glyph;
    // -1 tells a character that the font lacks from one without width.
    return GetCharDesc(character, glyph) ? TruncToS32(glyph.x1 - glyph.x0) : -1;
}

s32 Fonts_Z::GetSizeStr(const char* text) const {
    s32 width = 0;
    TextReader reader(text);
    // Works in the font's own units, without scale or size codes. The sum is cut to a whole number
    // after each character: two widths of 7.5 give 7, then 14, not 15.
    while (const u32 code = reader.Next())
        if (const FontGlyphHash_Z* glyph = FindGlyph(code)) width = TruncToS32(f32(width) + glyph->x1 - glyph->x0);
    return width;
}

void Fonts_Z::GetSizeYStr(const char* text, s32& top, s32& bottom) const {
    // If no character is found, these values stay, and top > bottom shows that there is nothing to
    // measure.
    top = 1024, bottom = -1;
    TextReader reader(text);
    while (const u32 code = reader.Next()) {
        const FontGlyphHash_Z* glyph = FindGlyph(code);
        if (!glyph) continue;
        top = Min(top, TruncToS32(glyph->offset));
        // The lower edge y1 is cut to a whole number first: offset 4, y0 10 and y1 30.8 give 4 +
        // 30 - 10 = 24.
        bottom = Max(bottom, TruncToS32(glyph->offset + f32(TruncToS32(glyph->y1)) - glyph->y0));
    }
}

// ---- Drawing

namespace {
struct GlyphQuad {
    Vec2f min, max;
    Vec2f uv0, uv1;

    /// Cuts off what is above `top` or below `bottom`; false when nothing is left.
    bool Clip(f32 top, f32 bottom) {
        const f32 height = max.y - min.y;
        // The test for height also protects the division below.
        if (max.y <= top || min.y >= bottom || height <= 0) return false;
        // Texture height per unit of screen height, taken before either edge moves. For y 10 to 30
        // and v 0.2 to 0.6 it is 0.02, so a cut at 15 moves the upper v to 0.3.
        const f32 texels = (uv1.y - uv0.y) / height;
        if (min.y < top) {
            uv0.y += (top - min.y) * texels;
            min.y = top;
        }
        if (max.y > bottom) {
            uv1.y -= (max.y - bottom) * texels;
            max.y = bottom;
        }
        return true;
    }
};

// Alpha counts too, so opaque black isn't black here.
bool IsBlack(const Color& c) { return std::max({c.r, c.g, c.b, c.a}) < 0.01f; }

/// Draws a character whose page is the active material.
void DrawGlyph(const GlyphQuad& quad, u32 code, const FontParam_Z& param) {
    Renderer_Z& renderer = *gData.MainRdr;
    if (param.outline) {
        Color outline = param.outlineColor;
        outline.a *= param.topColor.a;
        // Squaring makes the outline fade faster than the letter: at half alpha, a full outline
        // has 0.25.
        outline.a *= outline.a;
        const f32 d = param.outlineOffset;
        for (const Vec2f& shift : {Vec2f(-d, 0), Vec2f(0, -d), Vec2f(d, 0), Vec2f(0, d)})
            renderer.Draw2DQuad(quad.min + shift, quad.max + shift, quad.uv0, quad.uv1, outline, outline, param.depth);
    }
    Color top = param.topColor, bottom = param.bottomColor;
    // Icons keep their own colours, unless the lower colour of the text is (0, 0, 0, 0).
    if (code <= Fonts_Z::LastIcon && !IsBlack(bottom))
        top = {0.5f, 0.5f, 0.5f, top.a}, bottom = {0.5f, 0.5f, 0.5f, bottom.a};
    renderer.Draw2DQuad(quad.min, quad.max, quad.uv0, quad.uv1, top, bottom, param.depth);
}
} // namespace

void Fonts_Z::DrawString(FontParam_Z& param) const {
    constexpr f32 InsideTexel = 0.25f;
    // `param` also carries results: the pen ends behind the last character, and the size factor is
    // written back for a following piece of text.
    param.penX = param.x, param.penY = param.y;

    const Material_Z* page = nullptr;
    TextReader reader(param.text);
    reader.sizeFactor = param.sizeFactor;
    while (u32 code = reader.Next()) {
        if (code == SpaceCode) code = ' ';
        const FontGlyphHash_Z* glyph = FindGlyph(code);
        if (!glyph) continue;
        const f32 scale = param.scale * reader.sizeFactor;
        const Vec2f start(param.penX, param.penY + scale * glyph->offset);
        // The pen moves before the page and the clipping are checked, so a character that can't be
        // drawn still takes up its width.
        param.penX += scale * (glyph->x1 - glyph->x0);

        Material_Z* material = GetPage(glyph->page);
        const Bitmap_Z* picture = material ? material->GetBitmap(0).Get() : nullptr;
        if (!picture || picture->GetWidth() <= 0 || picture->GetHeight() <= 0) continue;
        // DrawGlyph relies on the active material. It is set only when the page changes, and
        // always for the first character drawn.
        if (material != page) gData.MainRdr->SetActiveMaterial(material);
        page = material;

        const Vec2f texel(1 / f32(picture->GetWidth()), 1 / f32(picture->GetHeight()));
        GlyphQuad quad = {
            start,
            {param.penX, start.y + scale * (glyph->y1 - glyph->y0)},
            {(glyph->x0 + InsideTexel) * texel.x, (glyph->y0 + InsideTexel) * texel.y},
            {(glyph->x1 + InsideTexel) * texel.x, (glyph->y1 + InsideTexel) * texel.y},
        };
        // Clipping needs both limits; a negative one turns it off.
        if (param.clipTop >= 0 && param.clipBottom >= 0 && !quad.Clip(param.clipTop, param.clipBottom)) continue;

        DrawGlyph(quad, code, param);
    }
    param.sizeFactor = reader.sizeFactor;
}

void Fonts_Z::DrawString(const char* text, s32 x, s32 y, const Color& top, const Color& bottom, f32 scale,
                         f32 depth) const {
    // A local record, so the caller gets neither the pen nor the size factor back.
    FontParam_Z param;
    param.text = text;
    param.x = f32(x), param.y = f32(y);
    param.topColor = top, param.bottomColor = bottom;
    param.scale = scale;
    param.depth = depth;
    DrawString(param);
}
