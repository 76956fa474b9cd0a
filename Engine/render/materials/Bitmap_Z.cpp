/*
 * Holds a picture in one of several pixel formats, with an optional palette, and can load,
 * convert, paint and save it. The table of formats drives the rest: sizes, palette length, tile
 * shape and the function that places a pixel all come from it. InitBmap rearranges plain rows into
 * the tiles of the graphics processor, while the painting functions and Save address the block as
 * plain rows. Pixels and palette belong to the bitmap, and Init releases both along with the
 * texture slot.
 */
#include "Bitmap_Z.h"
#include "File_Z.h"
#include "Globals_Z.h"
#include "Numbers_Z.h"
#include "Renderer_Z.h"

// ---- Formats

static void StoreU16(u8* to, u32 value) { to[0] = u8(value >> 8), to[1] = u8(value); }
// Reads the high byte first, to match StoreU16, whatever the byte order of the machine.
static u16 LoadU16(const u8* from) { return u16(from[0] << 8 | from[1]); }

namespace {
/// Copies a pixel into a tile. `from`: the pixel's number in `rows`; `to`: its number in the tile.
using PlaceTexel = void (*)(u8* tile, u32 to, const u8* rows, size_t from);

void PlaceIndex4(u8* tile, u32 to, const u8* rows, size_t from) {
    // Rows keep the even pixel in the low half of a byte, tiles keep it in the high half. The
    // value is merged with OR, so the tile must be zero beforehand.
    const u32 index = rows[from / 2] >> (from & 1 ? 4 : 0) & 15;
    tile[to / 2] |= u8(index << (to & 1 ? 0 : 4));
}
void PlaceIndex8(u8* tile, u32 to, const u8* rows, size_t from) { tile[to] = rows[from]; }
u16 NativeU16(const u8* rows, size_t from) {
    u16 value;
    // Source rows hold 16-bit values in the machine's own order, and memcpy reads them without
    // needing an aligned address.
    std::memcpy(&value, rows + 2 * from, sizeof value);
    return value;
}
void PlaceRGB565(u8* tile, u32 to, const u8* rows, size_t from) { StoreU16(tile + 2 * to, NativeU16(rows, from)); }
/// Converts the pixel to RGB5A3, which has room for three of its four bits of alpha.
void PlaceARGB4444(u8* tile, u32 to, const u8* rows, size_t from) {
    // Colour bits stay where they are, and alpha loses its lowest bit as it moves down by one.
    // 0xA5C3 becomes 0x55C3: alpha 10 of 15 turns into 5 of 7, and the clear top bit marks a pixel
    // with alpha.
    const u32 value = NativeU16(rows, from);
    StoreU16(tile + 2 * to, (value & 0x0FFF) | (value >> 1 & 0x7000));
}
/// Puts a colour into a tile as its texel `to`. The tile holds 16 pairs of alpha and red, then 16 of green and blue.
void PlaceColor(u8* tile, u32 to, const u8* bgr, u8 alpha) {
    // The source is in the order blue, green, red. Texel 3 puts alpha and red at bytes 6 and 7,
    // green and blue at 38 and 39.
    tile[2 * to] = alpha, tile[2 * to + 1] = bgr[2];
    tile[32 + 2 * to] = bgr[1], tile[33 + 2 * to] = bgr[0];
}
void PlaceRGBA8(u8* tile, u32 to, const u8* rows, size_t from) {
    PlaceColor(tile, to, rows + 4 * from, rows[4 * from + 3]);
}
void PlaceRGB8(u8* tile, u32 to, const u8* rows, size_t from) { PlaceColor(tile, to, rows + 3 * from, 255); }

// The defaults matter: without `place` a format can't be filled from rows, and with `tileBytes` at
// 0 its tiled size is 0, so InitBmap allocates no pixels.
struct Format {
    u8 code;
    u8 bits;        ///< per pixel, when a picture is stored row by row, not in tiles
    u16 colors = 0; ///< in its palette
    u8 tileWidth = 1, tileHeight = 1, tileBytes = 0;
    u8 tgaBits = 0; ///< 0: it can't be saved
    PlaceTexel place = nullptr;

    // Code 0 is reserved for the unknown format, so no entry of the table may use it.
    bool IsKnown() const { return code != 0; }
};
constexpr Format Formats[] = {
    {BitmapFormat::Index4, 4, 16, 8, 8, 32, 0, PlaceIndex4},
    {BitmapFormat::Index8, 8, 256, 8, 4, 32, 0, PlaceIndex8},
    {BitmapFormat::RGB5A3, 16, 0, 4, 4, 32, 16},
    {BitmapFormat::RGB565, 16, 0, 4, 4, 32, 16, PlaceRGB565},
    {BitmapFormat::ARGB4444, 16, 0, 4, 4, 32, 16, PlaceARGB4444},
    {BitmapFormat::RGBA5551, 16, 0, 1, 1, 2, 16},
    {BitmapFormat::RGBA8, 32, 0, 4, 4, 64, 32, PlaceRGBA8},
    {BitmapFormat::RGB8, 24, 0, 4, 4, 64, 24, PlaceRGB8},
    {BitmapFormat::Compressed, 0},
    {BitmapFormat::Intensity, 8, 0, 8, 4, 32},
};
const Format& FormatOf(u8 code) {
    // Static, so that the returned reference stays valid. Its zero sizes make an unknown format
    // take up no bytes.
    static constexpr Format Unknown = {0, 0};
    for (const Format& format : Formats)
        if (format.code == code) return format;
    return Unknown;
}

// The largest side that fits the two bytes a TGA header has for it.
constexpr s32 MaxSide = 0xFFFF;

/// The bytes of a picture on the graphics processor, which stores whole tiles.
u64 TiledSize(const Format& format, s32 width, s32 height) {
    // Partly filled tiles count in full: 10 by 5 pixels of RGB565 need 3 columns and 2 rows of 32
    // bytes, 192 in all. The 64-bit arithmetic keeps the largest sides from overflowing.
    const u64 columns = (u64(width) + format.tileWidth - 1) / format.tileWidth;
    const u64 rows = (u64(height) + format.tileHeight - 1) / format.tileHeight;
    return columns * rows * format.tileBytes;
}
u64 StoredSize(const Format& format, s32 width, s32 height, u32 nbMips) {
    constexpr u64 MipAlign = 128;
    // `nbMips` counts the levels after the full picture. Each is a quarter of the one before, and
    // only its share of the total is rounded up. For 32 by 32 pixels of RGB565 with three mips,
    // that is 2048 + 512 + 128 + 128 = 2816.
    u64 level = u64(width) * u64(height) * format.bits / 8, total = level;
    for (; nbMips > 0; --nbMips) {
        level /= 4;
        total += (level + MipAlign - 1) / MipAlign * MipAlign;
    }
    return total;
}

struct Bytes {
    u8 r, g, b, a;
    explicit Bytes(const Color& c)
        : r(TruncToU8(255 * c.r)), g(TruncToU8(255 * c.g)), b(TruncToU8(255 * c.b)), a(TruncToU8(255 * c.a)) {}
    Bytes(u32 r, u32 g, u32 b, u32 a) : r(u8(r)), g(u8(g)), b(u8(b)), a(u8(a)) {}
};
} // namespace

s32 Bitmap_Z::GetPalSize() const {
    CHECK_Z(FormatOf(format).IsKnown(), "Bitmap_Z::GetPalSize");
    return FormatOf(format).colors;
}

// Calculated from the format, not taken from `blockSize`. The two can differ: 4 by 4 pixels of
// RGB8 are 48 bytes here, but 64 as a tile.
u32 Bitmap_Z::GetDataSize() const { return u32(StoredSize(FormatOf(format), width, height, nbMips)); }

// ---- Lifecycle

Bitmap_Z::Bitmap_Z(s32 width, s32 height, u8 format, const void* pixels) { InitBmap(width, height, format, pixels); }
Bitmap_Z::~Bitmap_Z() { Bitmap_Z::Init(); }

void Bitmap_Z::Init() {
    Invalidate();
    SetDatas(nullptr, 0);
    Z_Free(palette);
    // Cleared after the release, so that a later Init, such as the destructor's, can't free the
    // block again.
    palette = nullptr;
    width = height = 0;
    paletteFormat = PaletteRGBA8;
    transparency = BitmapTransp_Z::Unset;
    nbMips = 0;
    flags = BitmapFlag::Default;
}

void Bitmap_Z::Clean() { Init(); }

/// Width, height, size of the pixels (0: what GetDataSize says), format twice, palette format, transparency, number of
/// mips, an unused byte, flags; pixels, palette.
void Bitmap_Z::Load(DataReader_Z& in) {
    // Drops the old picture first, so a load that fails leaves an empty bitmap instead of a
    // mixture.
    Init();
    width = in.S32();
    height = in.S32();
    const u32 storedSize = in.U32();
    format = in.U8();
    in.Skip(1);
    paletteFormat = in.U8();
    transparency = BitmapTransp_Z(in.U8());
    nbMips = in.U8();
    in.Skip(1);
    flags = in.U16();

    const Format& layout = FormatOf(format);
    // Negative sides must be refused before the size is calculated, because they would turn into
    // huge unsigned numbers.
    if (!layout.IsKnown() || Min(width, height) < 0 || Max(width, height) > MaxSide)
        in.Fail("no picture of such a size and format");
    const u64 size = storedSize != 0 ? storedSize : StoredSize(layout, width, height, nbMips);
    // Compared with what is left of the record before allocating, so a damaged size doesn't claim
    // memory.
    if (size > in.Left()) in.Fail("a picture larger than its record");
    if (!in.IsFailed() && Allocate(size)) in.Bytes(pixels, u32(size));
    // A record has four bytes for each palette entry, even when `paletteFormat` uses two: 256
    // entries take 1024 bytes.
    if (const u32 paletteSize = layout.colors * 4u; paletteSize > 0 && !in.IsFailed()) {
        palette = static_cast<u8*>(Z_Alloc(paletteSize, "BITMAP_PAL_ALLOC"));
        if (palette) in.Bytes(palette, paletteSize);
    }
    if (in.IsFailed()) Init();
}

bool Bitmap_Z::Allocate(u64 size) {
    // Sizes of zero or too near the signed 32-bit limit count as failures. A failure also releases
    // the previous pixels, because SetDatas then gets null.
    u8* block = size > 0 && size < 0x7FFFFFFF ? static_cast<u8*>(Z_Alloc(u32(size), "BITMAP_DATA_ALLOC")) : nullptr;
    SetDatas(block, block ? u32(size) : 0);
    return block != nullptr;
}

void Bitmap_Z::SetDatas(u8* block, u32 size) {
    // Takes ownership of the block, which must come from Z_Alloc. Passing the current block again
    // only changes its recorded size.
    if (block != pixels) Z_Free(pixels);
    pixels = block;
    blockSize = size;
}

void Bitmap_Z::Invalidate() {
    // A slot of -1 means that there is no texture. Without a main renderer, the slot is just
    // forgotten.
    if (gData.MainRdr && textureSlot != -1) gData.MainRdr->FreeTexture(textureSlot);
    textureSlot = -1;
}

void Bitmap_Z::InitBmap(s32 newWidth, s32 newHeight, u8 newFormat, const void* rows, const void* newPalette) {
    Invalidate();
    width = Clamp(newWidth, 0, MaxSide);
    height = Clamp(newHeight, 0, MaxSide);
    format = newFormat;
    nbMips = 0;

    // The old palette goes before the new one is copied, so `newPalette` must not point into it.
    Z_Free(palette);
    palette = nullptr;
    // GetPalSize depends on the format assigned above. `newPalette` must supply four bytes per
    // entry, and it is read according to the current `paletteFormat`, which isn't changed here.
    if (const u32 size = u32(GetPalSize()) * 4; size > 0) {
        palette = static_cast<u8*>(Z_Alloc(size, "BITMAP_PAL_ALLOC"));
        if (palette && newPalette) std::memcpy(palette, newPalette, size);
        if (palette && !newPalette) std::memset(palette, 0, size);
    }
    if (rows) return SetUniversal(static_cast<const u8*>(rows));
    if (!Allocate(TiledSize(FormatOf(format), width, height))) return;
    std::memset(pixels, 0, blockSize);
    // With a palette, a pixel with the value 0 has the colour of the first entry, which can be any. Use the entry that
    // is nearest to transparent black instead.
    if (palette) Clear({0, 0, 0, 0});
}

void Bitmap_Z::SetUniversal(const u8* rows) {
    const Format& layout = FormatOf(format);
    // Frees the old pixels before allocating, so both blocks never exist together. `rows` must
    // therefore not point into this bitmap's pixels.
    SetDatas(nullptr, 0);
    if (!CHECK_Z(layout.place, "Bitmap_Z::SetUniversal") || !Allocate(TiledSize(layout, width, height))) return;
    // Needed for PlaceIndex4, which merges into existing bits, and for the parts of edge tiles
    // that lie outside the picture.
    std::memset(pixels, 0, blockSize);
    u8* tile = pixels;
    for (s32 top = 0; top < height; top += layout.tileHeight) {
        for (s32 left = 0; left < width; left += layout.tileWidth, tile += layout.tileBytes) {
            // Cuts edge tiles to the picture. With 10 by 5 pixels in 4 by 4 tiles, pixel (9, 2) is
            // number 29 in the rows and number 9 in the third tile.
            const s32 bottom = Min(top + layout.tileHeight, height), right = Min(left + layout.tileWidth, width);
            for (s32 y = top; y < bottom; ++y)
                for (s32 x = left; x < right; ++x)
                    layout.place(tile, u32((y - top) * layout.tileWidth + x - left), rows,
                                 size_t(y) * size_t(width) + size_t(x));
        }
    }
}

// ---- Colours

u16 Bitmap_Z::GetColor(const Color& color) const {
    const Bytes c(color);
    switch (format) {
    case BitmapFormat::Index4:
    case BitmapFormat::Index8: return GetBestPalEntry(c.r, c.g, c.b, c.a);
    case BitmapFormat::RGB5A3: return u16((c.a >= 128 ? 0x8000 : 0) | c.r >> 3 << 10 | c.g >> 3 << 5 | c.b >> 3);
    // The lowest bits are cut off, not rounded: bytes 255, 128, 0 give 31, 32, 0, which pack into
    // 0xFC00.
    case BitmapFormat::RGB565: return u16(c.r >> 3 << 11 | c.g >> 2 << 5 | c.b >> 3);
    case BitmapFormat::ARGB4444: return u16(c.a >> 4 << 12 | c.r >> 4 << 8 | c.g >> 4 << 4 | c.b >> 4);
    case BitmapFormat::RGBA5551: return u16(c.r >> 3 << 11 | c.g >> 3 << 6 | c.b >> 3 << 1 | c.a >> 7);
    default: return 0;
    }
}

static Bytes PaletteColor(const u8* palette, u8 paletteFormat, s32 index) {
    if (paletteFormat == Bitmap_Z::PaletteRGBA8) {
        const u8* entry = palette + 4 * index;
        return {entry[0], entry[1], entry[2], entry[3]};
    }
    const u32 entry = LoadU16(palette + 2 * index);
    // The missing low bits stay zero, so a full red of 31 comes back as 248, not 255.
    // GetBestPalEntry compares against these values.
    if (paletteFormat == Bitmap_Z::PaletteRGB565) return {entry >> 8 & 0xF8, entry >> 3 & 0xFC, entry << 3 & 0xF8, 255};
    return {entry >> 4 & 0xF0, entry & 0xF0, entry << 4 & 0xF0, entry >> 7 & 0xE0};
}

u8 Bitmap_Z::GetBestPalEntry(u8 r, u8 g, u8 b, u8 a) const {
    const s32 count = palette ? GetPalSize() : 0;
    // Without a palette the result stays 255. The largest possible distance is 4 * 255 * 255 =
    // 260100, so the first entry always replaces the starting value, and on a tie the lower index
    // wins.
    s32 best = 255, bestDistance = 0x7FFFFFFF;
    for (s32 i = 0; i < count; ++i) {
        const Bytes entry = PaletteColor(palette, paletteFormat, i);
        const s32 dr = entry.r - r, dg = entry.g - g, db = entry.b - b, da = entry.a - a;
        const s32 distance = dr * dr + dg * dg + db * db + da * da;
        if (distance < bestDistance) best = i, bestDistance = distance;
    }
    return u8(best);
}

// ---- Plain rows

bool Bitmap_Z::HoldsRows() const { return pixels && blockSize >= StoredSize(FormatOf(format), width, height, 0); }

static void StoreBGRA(u8* pixel, const Color& color, bool withAlpha) {
    const Bytes c(color);
    pixel[0] = c.b, pixel[1] = c.g, pixel[2] = c.r;
    if (withAlpha) pixel[3] = c.a;
}

void Bitmap_Z::Clear(const Color& color) {
    // HoldsRows goes by the size of the block alone. That keeps the writes below within it, but
    // says nothing about the order of the pixels.
    if (!HoldsRows()) return;
    const size_t count = size_t(width) * size_t(height);
    switch (format) {
    // Multiplying by 0x11 copies the index into both halves of the byte: 5 becomes 0x55.
    case BitmapFormat::Index4: std::memset(pixels, (GetColor(color) & 15) * 0x11, count / 2); break;
    case BitmapFormat::Index8: std::memset(pixels, GetColor(color), count); break;
    case BitmapFormat::RGB5A3:
    case BitmapFormat::RGB565:
    case BitmapFormat::ARGB4444:
    case BitmapFormat::RGBA5551:
        // All pixels get the same two bytes, so the result is the same for rows and for tiles.
        for (size_t i = 0; i < count; ++i) StoreU16(pixels + 2 * i, GetColor(color));
        break;
    case BitmapFormat::RGBA8:
        for (size_t i = 0; i < count; ++i) StoreBGRA(pixels + 4 * i, color, true);
        break;
    case BitmapFormat::RGB8:
        for (size_t i = 0; i < count; ++i) StoreBGRA(pixels + 3 * i, color, false);
        break;
    }
}

void Bitmap_Z::SetPoint(s32 x, s32 y, const Color& color) {
    if (!HoldsRows() || !Contains(x, y)) return;
    const size_t index = size_t(y) * size_t(width) + size_t(x);
    // Only these two formats can be painted here. For the others the call does nothing.
    if (format == BitmapFormat::RGBA8) StoreBGRA(pixels + 4 * index, color, true);
    if (format == BitmapFormat::RGB8) StoreBGRA(pixels + 3 * index, color, false);
}

bool Bitmap_Z::GetPoint(s32 x, s32 y, Color& color) const {
    const bool withAlpha = format == BitmapFormat::RGBA8;
    if (!HoldsRows() || width == 0 || height == 0 || !(withAlpha || format == BitmapFormat::RGB8)) return false;
    // Outside the picture, the nearest edge pixel is read. With a width of 8, x = 9 reads column
    // 7, and the function still returns false although `color` is set.
    const size_t index = size_t(Clamp(y, 0, height - 1)) * size_t(width) + size_t(Clamp(x, 0, width - 1));
    const u8* pixel = pixels + (withAlpha ? 4 : 3) * index;
    // RGB8 stores no alpha, so the caller's value is kept and put back.
    const f32 alpha = color.a;
    color = Color::FromBytes(pixel[2], pixel[1], pixel[0], withAlpha ? pixel[3] : 0);
    if (!withAlpha) color.a = alpha;
    return Contains(x, y);
}

void Bitmap_Z::DrawRec(const Vec2f& corner0, const Vec2f& corner1, const Color& color) {
    const s32 x0 = TruncToS32(corner0.x), y0 = TruncToS32(corner0.y);
    const s32 x1 = TruncToS32(corner1.x), y1 = TruncToS32(corner1.y);
    // Both corners must lie inside, or nothing is drawn. `corner1` itself is excluded: (0, 0) to
    // (4, 4) fills 16 pixels. Corners in the reverse order fill none.
    if (!Contains(x0, y0) || !Contains(x1, y1)) return;
    for (s32 y = y0; y < y1; ++y)
        for (s32 x = x0; x < x1; ++x) SetPoint(x, y, color);
}

void Bitmap_Z::DrawLine(const Vec2f& end0, const Vec2f& end1, const Color& color) {
    if (!HoldsRows()) return;
    const u16 value = GetColor(color);
    const auto plot = [&](s32 x, s32 y) {
        // The packed `value` serves only 16-bit formats. The others go through SetPoint, which
        // ignores indexed ones.
        if (FormatOf(format).bits != 16) return SetPoint(x, y, color);
        // Every point is tested by itself, so a line may start or end outside the picture.
        if (Contains(x, y)) StoreU16(pixels + 2 * (size_t(y) * size_t(width) + size_t(x)), value);
    };
    s32 x = TruncToS32(end0.x), y = TruncToS32(end0.y), x1 = TruncToS32(end1.x), y1 = TruncToS32(end1.y);
    // Orders the ends so that y only ever grows. The direction of x is worked out after this swap
    // and may be either.
    if (y1 < y) std::swap(x, x1), std::swap(y, y1);
    const s32 dx = std::abs(x1 - x), dy = y1 - y, step = x1 > x ? 1 : -1;

    // Steps along the longer axis; `error` tells when to take a step along the other one, too.
    plot(x, y);
    // From (0, 0) to (2, 5), `error` starts at -1 and the points are (0, 1), (1, 2), (1, 3), (2,
    // 4), (2, 5).
    if (dy > dx) {
        for (s32 error = 2 * dx - dy, i = 0; i < dy; ++i) {
            if (error >= 0) x += step, error -= 2 * dy;
            error += 2 * dx;
            plot(x, ++y);
        }
    } else {
        // Also covers a line of a single point: x already equals x1, so only the first plot
        // happens.
        for (s32 error = 2 * dy - dx; x != x1;) {
            if (error >= 0) ++y, error -= 2 * dx;
            error += 2 * dy;
            plot(x += step, y);
        }
    }
}

// ---- Files

bool Bitmap_Z::Save(const char* name) const {
    const s32 bits = FormatOf(format).tgaBits;
    // Formats with no TGA depth are refused, and HoldsRows makes sure that the block has as many
    // bytes as SaveTGA will read.
    return bits != 0 && HoldsRows() && SaveTGA(name, pixels, width, height, bits);
}

bool SaveTGA(const char* name, const void* pixels, s32 width, s32 height, s32 bitsPerPixel) {
    constexpr u8 TrueColor = 2, TopRowFirst = 0x20;
    u8 header[18] = {0, 0, TrueColor}; // no name, no palette, no origin
    // Sizes are stored low byte first: a width of 640 is 0x80, then 0x02.
    header[12] = u8(width), header[13] = u8(width >> 8);
    header[14] = u8(height), header[15] = u8(height >> 8);
    header[16] = u8(bitsPerPixel), header[17] = TopRowFirst;
    File_Z file;
    if (!file.Open(name, FileMode::Write)) return false;
    const bool written =
        file.Write(header, sizeof header) && file.Write(pixels, u32(width * height * (bitsPerPixel / 8)));
    // Close stands first so that the file is closed even after a failed write. An error from
    // either one makes the result false.
    return file.Close() && written;
}
