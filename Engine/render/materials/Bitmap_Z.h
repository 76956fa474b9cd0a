/// A picture: what materials show on their surfaces.
///
/// The pixels of a loaded picture stay in the form that the graphics processor reads, tiles of big-endian texels; they
/// become a texture when something draws with them. Pictures made by code get the same form from InitBmap.
/// Clear, SetPoint, GetPoint, the drawing of lines and rectangles, and Save treat the pixels as plain rows instead: use
/// them on pictures that are read back or saved, not on ones that are drawn.
#pragma once

#include "ResourceObject_Z.h"

/// How a picture stores its pixels; the numbers stand in data.
namespace BitmapFormat {
enum : u8 {
    Index4 = 1, ///< with a palette of 16 colours
    Index8 = 2, ///< of 256
    RGB5A3 = 7,
    RGB565 = 8,
    ARGB4444 = 10, ///< given so to InitBmap, kept as RGB5A3
    RGBA5551 = 11, ///< never drawn
    RGBA8 = 12,
    RGB8 = 13, ///< given so to InitBmap, kept as RGBA8
    Compressed = 14,
    Intensity = 15
};
}

namespace BitmapFlag {
enum : u16 {
    Smooth = 0x4, ///< filtered between texels
    Default = 0x14,
    BuiltByCode = 0x8
};
}

/// What the alpha of a picture means for the materials that show it.
enum class BitmapTransp_Z : u8 { Opaque, CutOut, Blended, Unset = 255 };

class Bitmap_Z : public ResourceObject_Z {
public:
    Bitmap_Z() = default;
    /// `pixels`: see InitBmap.
    Bitmap_Z(s32 width, s32 height, u8 format, const void* pixels = nullptr);
    ~Bitmap_Z() override;

    /// Empty, with every default but the format.
    void Init() override;
    void Load(DataReader_Z& in) override;
    /// Only the format is kept.
    void Clean() override;

    /// Makes a picture from rows of pixels, top row first and without gaps: 4-bit indices with the first pixel in the
    /// low half of a byte, 16-bit values in the machine's order, colours as bytes B, G, R(, A). Without pixels all is
    /// 0. `palette`: 4 bytes for each entry, as stored (see GetPalette).
    void InitBmap(s32 newWidth, s32 newHeight, u8 newFormat, const void* pixels, const void* palette = nullptr);
    void Reset() { Init(); }
    void EnableFlag(u16 bits) { flags |= bits; }
    void DisableFlag(u16 bits) { flags &= u16(~bits); }
    void SetTransp(BitmapTransp_Z kind) { transparency = kind; }
    /// It is a font's page, whatever is loaded into it: its letters are to have smooth outlines however large they are.
    void SetLetters() { hasLetters = true; }
    bool HasLetters() const { return hasLetters; }
    /// Drops the texture; the next draw makes it anew from the pixels. Call it after changing them.
    void Invalidate();

    s32 GetWidth() const { return width; }
    s32 GetHeight() const { return height; }
    u8 GetFormat() const { return format; }
    u16 GetFlag() const { return flags; }
    BitmapTransp_Z GetTransp() const { return transparency; }
    s32 GetPalSize() const; ///< entries
    /// Bytes that a picture of this size and format takes, smaller copies included.
    u32 GetDataSize() const;
    u8* GetDatas() { return pixels; }
    const u8* GetDatas() const { return pixels; }
    u32 GetBlockSize() const { return blockSize; } ///< bytes behind GetDatas
    /// Takes over a block of Z_Alloc.
    void SetDatas(u8* block, u32 size);
    /// Big-endian 16-bit entries, one behind the other, or the bytes R, G, B, A with PaletteRGBA8.
    const u8* GetPalette() const { return palette; }
    u8 GetPaletteFormat() const { return paletteFormat; }
    static constexpr u8 PaletteRGB565 = 2, PaletteRGBA8 = 3; ///< any other: RGB5A3

    /// The pixel value that comes closest to the colour; 0 for formats of more than 16 bits.
    u16 GetColor(const Color& color) const;
    u8 GetBestPalEntry(u8 r, u8 g, u8 b, u8 a) const;

    void Clear(const Color& color);
    void SetPoint(s32 x, s32 y, const Color& color);
    /// The nearest pixel; false when the point lies outside or the format has less than 8 bits for each colour.
    bool GetPoint(s32 x, s32 y, Color& color) const;
    /// Up to, but not including, the second corner. Nothing when a corner lies outside.
    void DrawRec(const Vec2f& corner0, const Vec2f& corner1, const Color& color);
    /// For formats of 16 bits and more.
    void DrawLine(const Vec2f& end0, const Vec2f& end1, const Color& color);
    /// As a TGA picture, for looking at. False when the format has none or the file can't be written.
    bool Save(const char* name) const;

    /// Its place among the textures; -1 while it has none.
    s16 GetTextureSlot() const { return textureSlot; }
    void SetTextureSlot(s16 slot) { textureSlot = slot; }

private:
    bool Contains(s32 x, s32 y) const { return x >= 0 && x < width && y >= 0 && y < height; }
    bool HoldsRows() const; ///< there are enough bytes for plain rows
    void SetUniversal(const u8* rows);
    bool Allocate(u64 size);

    u8* pixels = nullptr;
    u8* palette = nullptr;
    u32 blockSize = 0;
    s16 textureSlot = -1;
    s32 width = 0;
    s32 height = 0;
    u8 format = 0;
    u8 paletteFormat = PaletteRGBA8;
    BitmapTransp_Z transparency = BitmapTransp_Z::Unset;
    u8 nbMips = 0; ///< smaller copies behind the picture; they are carried, not drawn
    u16 flags = BitmapFlag::Default;
    bool hasLetters = false;
};
using Bitmap_ZHdl = Handle_Z<Bitmap_Z>;

/// Writes rows of pixels as they lie in memory, top row first. False when the file can't be written.
bool SaveTGA(const char* name, const void* pixels, s32 width, s32 height, s32 bitsPerPixel);
