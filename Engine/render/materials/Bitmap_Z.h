/// A picture: what materials show on their surfaces.
///
/// The pixels of a loaded picture stay in the form that the graphics processor reads, tiles of big-endian texels; they
/// become a texture when something draws with them. InitBmap gives pictures made by code the same form.
/// Clear, SetPoint, GetPoint, DrawRec, DrawLine and Save treat the pixels as plain rows instead: use them on pictures
/// that are read back or saved, not on ones that are drawn.
#pragma once

#include "ResourceObject_Z.h"

/// How a picture stores its pixels; these numbers are stored in data.
namespace BitmapFormat {
enum : u8 {
    Index4 = 1, ///< with a palette of 16 colours
    Index8 = 2, ///< with a palette of 256 colours
    RGB5A3 = 7,
    RGB565 = 8,
    ARGB4444 = 10, ///< for pixels passed to InitBmap, which stores them as RGB5A3
    RGBA5551 = 11, ///< can't be drawn
    RGBA8 = 12,
    RGB8 = 13, ///< for pixels passed to InitBmap, which stores them as RGBA8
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

    /// Empties the picture and resets everything but its format and the mark that SetLetters has set.
    void Init() override;
    void Load(DataReader_Z& in) override;
    /// The same as Init.
    void Clean() override;

    /// Makes a picture from rows of pixels, top row first and without gaps: 4-bit indices with the first pixel in the
    /// low half of a byte, 16-bit values in the machine's order, colours as bytes B, G, R(, A).
    /// If `pixels` is null, the picture is filled with zeros or, in a format with a palette, with the entry that is
    /// nearest to transparent black.
    /// `palette`: 4 bytes for each entry of the palette, in the form that GetPalette describes.
    void InitBmap(s32 newWidth, s32 newHeight, u8 newFormat, const void* pixels, const void* palette = nullptr);
    void Reset() { Init(); }
    void EnableFlag(u16 bits) { flags |= bits; }
    void DisableFlag(u16 bits) { flags &= u16(~bits); }
    void SetTransp(BitmapTransp_Z kind) { transparency = kind; }
    /// Marks the picture as a page of a font: in a frame of more than 640 x 480 pixels, the outlines of its letters are
    /// smoothed. The mark also holds for anything that is loaded into the picture later.
    void SetLetters() { hasLetters = true; }
    bool HasLetters() const { return hasLetters; }
    /// Drops the texture; the next draw makes a new one from the pixels. Call this after changing them.
    void Invalidate();

    s32 GetWidth() const { return width; }
    s32 GetHeight() const { return height; }
    u8 GetFormat() const { return format; }
    u16 GetFlag() const { return flags; }
    BitmapTransp_Z GetTransp() const { return transparency; }
    s32 GetPalSize() const; ///< entries
    /// The size in bytes as plain rows, smaller copies included; 0 for the format Compressed.
    u32 GetDataSize() const;
    u8* GetDatas() { return pixels; }
    const u8* GetDatas() const { return pixels; }
    u32 GetBlockSize() const { return blockSize; } ///< the size of the block at GetDatas, in bytes
    /// Takes over a block from Z_Alloc, and frees the previous one.
    void SetDatas(u8* block, u32 size);
    /// Big-endian 16-bit entries, one after the other, or the bytes R, G, B, A with PaletteRGBA8.
    const u8* GetPalette() const { return palette; }
    u8 GetPaletteFormat() const { return paletteFormat; }
    static constexpr u8 PaletteRGB565 = 2, PaletteRGBA8 = 3; ///< any other: RGB5A3

    /// Converts a colour to the value that a pixel has in this format: the index of the nearest entry in the palette,
    /// or 16 bits. 0 in all other formats.
    u16 GetColor(const Color& color) const;
    u8 GetBestPalEntry(u8 r, u8 g, u8 b, u8 a) const;

    void Clear(const Color& color);
    /// Does nothing in formats other than RGB8 and RGBA8.
    void SetPoint(s32 x, s32 y, const Color& color);
    /// Gives the colour of the nearest pixel. False when the point is outside, or the format is neither RGB8 nor RGBA8.
    bool GetPoint(s32 x, s32 y, Color& color) const;
    /// Fills a rectangle up to, but not including, the second corner. Does nothing when a corner is outside, or in
    /// formats other than RGB8 and RGBA8.
    void DrawRec(const Vec2f& corner0, const Vec2f& corner1, const Color& color);
    /// For formats of 16 bits and more.
    void DrawLine(const Vec2f& end0, const Vec2f& end1, const Color& color);
    /// Saves the picture as a TGA file, to look at it. False when pictures of this format can't be saved, or when the
    /// file can't be written.
    bool Save(const char* name) const;

    /// The slot of its texture in TextureManager_Z; -1 while it has none.
    s16 GetTextureSlot() const { return textureSlot; }
    void SetTextureSlot(s16 slot) { textureSlot = slot; }

private:
    bool Contains(s32 x, s32 y) const { return x >= 0 && x < width && y >= 0 && y < height; }
    bool HoldsRows() const; ///< whether `pixels` has room for the whole picture in plain rows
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
    u8 nbMips = 0; ///< the number of smaller copies stored behind the picture; they aren't drawn
    u16 flags = BitmapFlag::Default;
    bool hasLetters = false;
};
using Bitmap_ZHdl = Handle_Z<Bitmap_Z>;

/// Writes rows of pixels as they are in memory, top row first. False when the file can't be written.
bool SaveTGA(const char* name, const void* pixels, s32 width, s32 height, s32 bitsPerPixel);
