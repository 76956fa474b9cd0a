/*
 * Writes pictures, materials and material animations, each as one record with its fields in a
 * fixed order. Pictures are rearranged into tiles. Animations send their keys through WriteKeys,
 * where the type of the value selects the WriteValue overload and so the stored form. Materials
 * and animations name their pictures with Link, so these count as links of the record.
 */
#include "MaterialWriter.h"

// ---- Bitmap_Z

/// Pixels are stored in tiles of 4 x 4: 16 pairs of alpha and red, then 16 of green and blue.
BitmapWriter::operator ByteWriter() const {
    constexpr u8 RGBA8 = 12, DefaultPalette = 3, Unused = 4;
    constexpr u16 Smooth = 0x14;
    constexpr u32 Tile = 4;
    ByteWriter out;
    out.U32(width)
        .U32(height)
        .U32(0)
        .U8(RGBA8)
        .U8(RGBA8)
        .U8(DefaultPalette)
        .U8(transparency)
        .U8(0)
        .U8(Unused)
        .U16(Smooth);
    for (u32 top = 0; top < height; top += Tile) {
        for (u32 left = 0; left < width; left += Tile) {
            // Pixel `i` of the tile, row by row: 6 is the third pixel of the second row. The sides
            // must be multiples of 4, or the last tiles would reach past the picture.
            const auto at = [&](u32 i) { return pixels[size_t(top + i / Tile) * width + left + i % Tile]; };
            for (u32 i = 0; i < Tile * Tile; ++i) out.U8(at(i).a).U8(at(i).r);
            for (u32 i = 0; i < Tile * Tile; ++i) out.U8(at(i).g).U8(at(i).b);
        }
    }
    return out;
}

// ---- Material_Z

MaterialWriter::operator ByteWriter() const {
    constexpr u8 Centred = 0x10;
    ByteWriter out;
    out.V3(diffuse).F32(opacity).V3(emissive).U32(0);
    // The rows of an identity matrix. Rotation, offset and scale don't change it; they are stored
    // as fields of their own.
    out.V4({1, 0, 0, 0}).V4({0, 1, 0, 0}).V4({0, 0, 1, 0});
    out.V4(auxParams).V4(params).F32(rotation).V2(offset).V2(scale);
    out.U32(colFlag).U32(renderFlags).U32(0).U8(Centred);
    // All four are written, the empty ones as no name, so the record keeps its size.
    for (const std::string& bitmap : bitmaps) out.Link(bitmap);
    return out;
}

// ---- MaterialAnim_Z

static ByteWriter& WriteValue(ByteWriter& out, f32 value) { return out.Fixed16(value, 12).U16(0); }
static ByteWriter& WriteValue(ByteWriter& out, const Vec2f& value) { return out.V2(value); }
static ByteWriter& WriteValue(ByteWriter& out, const Vec3f& value) { return out.V3(value); }
static ByteWriter& WriteValue(ByteWriter& out, const Vec4f& value) { return out.V4(value); }
static ByteWriter& WriteValue(ByteWriter& out, u32 value) { return out.U32(value); }

template <class T>
static void WriteKeys(ByteWriter& out, const std::vector<KeyWriter<T>>& keys) {
    out.U32(u32(keys.size()));
    // A single f32 is stored with 12 fraction bits and two zero bytes: 1.5 becomes 0x1800 0x0000.
    // It must lie from -8 to just below 8, or the program ends.
    for (const KeyWriter<T>& key : keys) WriteValue(out.F32(key.time), key.value);
}
template <class T>
static void WriteTrack(ByteWriter& out, const std::vector<KeyWriter<T>>& keys) {
    constexpr u16 Linear = 1;
    WriteKeys(out.U16(Linear), keys);
}

MaterialAnimWriter::operator ByteWriter() const {
    ByteWriter out;
    out.U8(state).F32(duration).U32(u32(bitmap.size()));
    // Here the value comes before the time, the reverse of WriteKeys.
    for (const KeyWriter<std::string>& key : bitmap) out.Link(key.value).F32(key.time);
    WriteTrack(out, offset);
    WriteTrack(out, scale);
    WriteTrack(out, rotation);
    WriteTrack(out, diffuse);
    WriteTrack(out, emissive);
    WriteTrack(out, opacity);
    WriteTrack(out, auxParams);
    WriteTrack(out, params);
    // The flags have no interpolation number in front, so they bypass WriteTrack.
    WriteKeys(out, colFlag);
    WriteKeys(out, renderFlags);
    WriteKeys(out, auxFlag);
    return out.Link(material);
}
