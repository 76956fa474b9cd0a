/*
 * Paints the built-in glyphs into one picture, wraps it in a material, and draws text as a
 * textured quad for each visible character. Init and DrawString both find a character's cell
 * through Corner, so the picture and the texture coordinates agree. Until Init has made the
 * material, DrawString draws nothing.
 */
#include "FontString_Z.h"
#include "ClassManager_Z.h"
#include "Globals_Z.h"
#include "Renderer_Z.h"
#include "built_in_font.h"

namespace {
// The sides of the picture and of a character, in pixels, and the number of characters in a row.
constexpr s32 Side = 128, GlyphSize = 8, PerRow = Side / GlyphSize;
constexpr u8 First = ' ', Last = 254;
constexpr f32 LineHeight = 10;

/// Where a character is in the picture.
Vec2f Corner(u8 character) {
    // 'A' is 65, so its place is 33: column 1 of row 2, with its corner at (8, 16). Characters
    // below First would give a negative place, so callers must leave them out.
    const s32 place = character - First;
    return {f32(place % PerRow * GlyphSize), f32(place / PerRow * GlyphSize)};
}
} // namespace

void FontString_Z::Init() {
    if (material.IsValid()) return;
    DynArray_Z<u16> pixels;
    if (!pixels.SetSize(Side * Side)) return;
    for (u16& pixel : pixels) pixel = 0;
    for (u32 character = First; character <= Last; ++character) {
        const Glyph glyph = builtInGlyph(u8(character));
        const Vec2f corner = Corner(u8(character));
        u16* row = &pixels[s32(corner.y) * Side + s32(corner.x)];
        for (u8 bits : glyph) {
            // The highest bit of a glyph's byte is its leftmost pixel.
            for (s32 x = 0; x < GlyphSize; ++x)
                if (bits & 0x80 >> x) row[x] = 0xFFFF;
            row += Side;
        }
    }

    material = Material_ZHdl(gData.ClassMgr->NewObject(Name_Z("Material_Z"), Name_Z("ShadowMaterial")));
    const Bitmap_ZHdl picture(gData.ClassMgr->NewObject(Name_Z("Bitmap_Z"), Name_Z("ShadowBitmap")));
    if (!material.IsValid() || !picture.IsValid()) return;
    Bitmap_Z& bitmap = *picture.Get();
    bitmap.InitBmap(Side, Side, BitmapFormat::ARGB4444, pixels.begin());
    bitmap.EnableFlag(BitmapFlag::BuiltByCode);
    bitmap.DisableFlag(BitmapFlag::Default);
    bitmap.SetTransp(BitmapTransp_Z::CutOut);
    material.Get()->SetBitmap(picture);
    material.Get()->EnableRenderFlag(RenderFlag::ClampU | RenderFlag::ClampV);
}

void FontString_Z::DrawString(Renderer_Z& renderer, const Vec2f& position, const char* text, const Color& color,
                              f32 depth, f32 scale) const {
    // A little inside the cell, so that no neighbour shows.
    constexpr Vec2f From(0.05f, 0.05f), To(7.7f, 7.7f);
    Material_Z* font = material.Get();
    if (!font) return;
    // DrawQuad takes its texture from the active material, so the font replaces the caller's
    // material until the text is done.
    Material_Z* before = renderer.GetActiveMaterial();
    renderer.SetActiveMaterial(font);
    const f32 size = GlyphSize * scale;
    Vec2f pen = position;
    for (; *text; ++text) {
        // Where char is signed, bytes above 127 would be negative and fail the range test below.
        const u8 character = u8(*text);
        if (character == '\n' || character == '~') {
            pen = {position.x, pen.y + LineHeight * scale};
            continue;
        }
        // Such a character takes up no room: the pen stays where it is.
        if (character < First || character > Last) continue;
        const Vec2f corner = Corner(character);
        // A space only moves the pen. For 'A', u runs from 8.05 / 128 to 15.7 / 128.
        if (character != ' ')
            renderer.DrawQuad(pen, pen + Vec2f(size, size), (corner + From) * (1.0f / Side),
                              (corner + To) * (1.0f / Side), Vec3f(color), depth);
        pen.x += size;
    }
    renderer.SetActiveMaterial(before);
}
