/*
 * Checks pictures from their records or plain rows to the tiled bytes that the graphics processor
 * reads. Records are built with ByteWriter or BitmapWriter and loaded into a Bitmap_Z, and the
 * tests then compare sizes, stored bytes and drawn points. The expected offsets follow the tile
 * layouts of the hardware, so they change only if the stored format does.
 */
#include "Bitmap_Z.h"
#include "MaterialWriter.h"
#include "Records.h"
#include "World.h"

namespace {

struct Bitmaps : testing::Test {
    TestHeap heap;
};

TEST_F(Bitmaps, SizesFollowFromFormatAndMips) {
    struct Case {
        s32 side;
        u8 format, mips;
        u32 bytes;
        s32 colors;
    };
    // The mip count comes on top of the full picture: 256 x 256 in RGBA8 with two mips is 262,144
    // + 65,536 + 16,384 = 344,064 bytes.
    for (const Case& c : {Case{64, BitmapFormat::Index8, 0, 4096, 256}, Case{64, BitmapFormat::Index4, 0, 2048, 16},
                          Case{256, BitmapFormat::RGBA8, 2, 344'064, 0}, Case{4, BitmapFormat::Index4, 1, 136, 16}}) {
        ByteWriter record;
        // The size field holds 0, so the expected size has to come from the sides, the format and
        // the mips.
        record.S32(c.side).S32(c.side).U32(0).U8(c.format).U8(c.format).U8(2).U8(0).U8(c.mips).U8(4).U16(0x14);
        Bitmap_Z picture;
        LoadRecord(picture, record.Zeros(c.bytes + size_t(c.colors) * 4));
        EXPECT_EQ(picture.GetDataSize(), c.bytes);
        EXPECT_EQ(picture.GetPalSize(), c.colors);
        // Clean empties the picture but keeps its format.
        picture.Clean();
        EXPECT_EQ(picture.GetFormat(), c.format);
        EXPECT_EQ(picture.GetWidth(), 0);
    }
}

TEST_F(Bitmaps, ARecordThatLiesAboutItsSizeGivesNoPicture) {
    struct Case {
        s32 width, height;
        u32 size;
        u8 format;
    };
    // In turn: 16,384 bytes needed where 64 follow, a size far beyond the record, a negative
    // width, sides whose product overflows 32 bits, and a format number that the loader refuses.
    for (const Case& c : {Case{64, 64, 0, BitmapFormat::RGBA8}, Case{8, 8, 0x7FFFFFFF, BitmapFormat::RGBA8},
                          Case{-4, 4, 0, BitmapFormat::RGBA8}, Case{0x7FFFFFFF, 0x7FFFFFFF, 0, BitmapFormat::RGBA8},
                          Case{4, 4, 0, 5}}) {
        ByteWriter record;
        record.S32(c.width).S32(c.height).U32(c.size).U8(c.format).Zeros(7).Zeros(64);
        Bitmap_Z picture;
        DataReader_Z in = ReadFrom(record);
        picture.Load(in);
        // A refused record must both mark the reader as failed and leave no half-built picture
        // behind.
        EXPECT_TRUE(in.IsFailed());
        EXPECT_EQ(picture.GetDatas(), nullptr);
        EXPECT_EQ(picture.GetWidth(), 0);
    }
}

TEST_F(Bitmaps, RowsBecomeTilesAsTheyAreStored) {
    // The same picture, built by code and loaded from a record.
    constexpr u32 Width = 8, Height = 4;
    BitmapWriter stored(Width, Height);
    u8 rows[Width * Height * 4];
    for (u32 i = 0; i < Width * Height; ++i) {
        const BitmapWriter::Pixel pixel{u8(i), u8(100 + i), u8(200 - i), u8(255 - i)};
        stored.SetPixel(i % Width, i / Width, pixel);
        // Plain rows hold blue first, while the writer takes named channels.
        const u8 bytes[] = {pixel.b, pixel.g, pixel.r, pixel.a};
        std::copy_n(bytes, 4, rows + 4 * i);
    }
    Bitmap_Z loaded, built(Width, Height, BitmapFormat::RGBA8, rows);
    LoadRecord(loaded, stored);
    ASSERT_EQ(built.GetBlockSize(), loaded.GetBlockSize());
    EXPECT_EQ(std::memcmp(built.GetDatas(), loaded.GetDatas(), built.GetBlockSize()), 0);

    // The stored 16-bit form has a zero top bit and three bits of alpha, so alpha 15 becomes 7 and
    // 0xF123 becomes 0x7123, high byte first.
    const u16 color[16] = {0xF123};
    Bitmap_Z packed(4, 4, BitmapFormat::ARGB4444, color);
    EXPECT_EQ(packed.GetDatas()[0], 0x71);
    EXPECT_EQ(packed.GetDatas()[1], 0x23);

    // In plain rows the first pixel is in the low half, so 0x21 means 1 and then 2.
    const u8 indices[32] = {0x21};
    Bitmap_Z indexed(8, 8, BitmapFormat::Index4, indices);
    EXPECT_EQ(indexed.GetDatas()[0], 0x12) << "the first pixel is in the high half";

    // In a picture of 16 x 4, the last pixel of the first row is in the last tile.
    const struct {
        u8 format;
        std::vector<u8> pixel;
        std::vector<std::pair<u32, u8>> stored;
    } Cases[] = {{BitmapFormat::Index8, {9}, {{32 + 7, 9}}},
                 {BitmapFormat::RGB565, {0x34, 0x12}, {{96 + 6, 0x12}, {96 + 7, 0x34}}},
                 {BitmapFormat::RGB8, {3, 2, 1}, {{192 + 6, 255}, {192 + 7, 1}, {224 + 6, 2}, {224 + 7, 3}}}};
    // Index8 tiles are 8 x 4 in 32 bytes, so pixel 15 is byte 7 of the second tile. RGB565 tiles
    // are 4 x 4 in 32 bytes, which puts it in the fourth tile, at 96. RGB8 uses 64 bytes for 4 x 4
    // pixels, first alpha and red, then green and blue, hence the two places 32 bytes apart.
    for (const auto& c : Cases) {
        std::vector<u8> plain(16 * 4 * c.pixel.size());
        std::ranges::copy(c.pixel, plain.data() + 15 * c.pixel.size());
        const Bitmap_Z tiled(16, 4, c.format, plain.data());
        for (const auto& [place, byte] : c.stored) EXPECT_EQ(tiled.GetDatas()[place], byte) << s32(c.format);
    }
}

TEST_F(Bitmaps, PointsOutsideReadTheEdgeAndDrawNothing) {
    Bitmap_Z picture(16, 8, BitmapFormat::RGBA8);
    picture.Clear({0, 0, 0, 1});
    picture.SetPoint(0, 5, {1, 0, 0, 1});
    picture.SetPoint(16, 5, {0, 1, 0, 1});
    Color color{};
    // The result is false, yet the colour is filled in from the nearest point, here the red one at
    // 0, 5.
    EXPECT_FALSE(picture.GetPoint(-1, 5, color));
    EXPECT_EQ(color.r, 1);

    picture.DrawRec({0, 0}, {2, 2}, {0, 0, 1, 1});
    // A corner at x = 16 is outside, and the whole rectangle is dropped instead of being clipped.
    // Only the 2 x 2 square of the first call is counted below.
    picture.DrawRec({0, 0}, {16, 2}, {0, 0, 1, 1});
    s32 blue = 0;
    for (s32 i = 0; i < 16 * 8; ++i) blue += picture.GetPoint(i % 16, i / 16, color) && color.b == 1;
    EXPECT_EQ(blue, 4);
}

TEST_F(Bitmaps, LinesStayInsideThePicture) {
    Bitmap_Z picture(8, 8, BitmapFormat::RGB565);
    picture.DrawLine({7, 7}, {0, 0}, {1, 1, 1, 1});
    picture.DrawLine({-20, 3}, {20, 3}, {1, 1, 1, 1});
    s32 drawn = 0;
    // White is 0xFFFF in this format, so the first of a pixel's two bytes is enough to recognise
    // it.
    for (u32 i = 0; i < 64; ++i) drawn += picture.GetDatas()[2 * i] == 0xFF;
    // Eight points on the diagonal and eight in the row, which share the point 3, 3.
    EXPECT_EQ(drawn, 8 + 8 - 1);
}

TEST_F(Bitmaps, APictureWithoutPixelsIsTransparentIfItsPaletteAllowsThat) {
    u8 palette[16 * 4];
    std::ranges::fill(palette, u8(255));
    // Entry 5 is the only one with an alpha of 0. Without pixels the picture is filled with it,
    // two indices to a byte, which gives 0x55 up to the last of its 32 bytes.
    std::fill_n(palette + 5 * 4, 4, u8(0));
    Bitmap_Z picture;
    picture.InitBmap(8, 8, BitmapFormat::Index4, nullptr, palette);
    EXPECT_EQ(picture.GetDatas()[31], 0x55);
}

TEST_F(Bitmaps, TheNearestPaletteEntryIsTheFirstOfEqualOnes) {
    u8 palette[16 * 4] = {};
    // Entries take two bytes, so these are the high bytes of entries 3 and 9, both full red.
    palette[2 * 3] = palette[2 * 9] = 0xF8; // red in 5-6-5, big-endian
    ByteWriter record;
    record.S32(8).S32(8).U32(0).U8(BitmapFormat::Index4).U8(1).U8(Bitmap_Z::PaletteRGB565).Zeros(5).Zeros(32);
    Bitmap_Z picture;
    LoadRecord(picture, record.Bytes(palette, sizeof palette));
    EXPECT_EQ(picture.GetBestPalEntry(250, 0, 0, 255), 3);
    // Without a palette the answer is 255.
    EXPECT_EQ(Bitmap_Z().GetBestPalEntry(250, 0, 0, 255), 255);
}

} // namespace
