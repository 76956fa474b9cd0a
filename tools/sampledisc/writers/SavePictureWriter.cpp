/*
 * Packs pictures into tiled 16-bit texels and lays them out as two files. IconTexture::From and
 * WriteBanner both use WriteRGB5A3, which reads a fixed area from the top left of the picture.
 * WriteIconFile takes finished textures and joins them behind a table of descriptors.
 */
#include "SavePictureWriter.h"

/// Writes tiles of 4 x 4 pixels. An opaque pixel has five bits for each colour; any other has three for its alpha and
/// four for each colour.
static ByteWriter WriteRGB5A3(const BitmapWriter& picture, u32 width) {
    constexpr u32 Tile = 4;
    ByteWriter out;
    for (u32 top = 0; top < SavePictureHeight; top += Tile)
        for (u32 left = 0; left < width; left += Tile)
            for (u32 i = 0; i < Tile * Tile; ++i) {
                const auto [r, g, b, a] = picture.GetPixel(left + i % Tile, top + i / Tile);
                // An alpha from 224 counts as opaque: pure red gives 0xFC00. White with an alpha
                // of 128 gives 0x4FFF.
                out.U16(u16(a >> 5 == 7 ? 0x8000 | r >> 3 << 10 | g >> 3 << 5 | b >> 3
                                        : a >> 5 << 12 | r >> 4 << 8 | g >> 4 << 4 | b >> 4));
            }
    return out;
}

IconTexture IconTexture::From(const BitmapWriter& picture) {
    return {.texels = WriteRGB5A3(picture, IconWidth).GetBytes()};
}

ByteWriter WriteBanner(const BitmapWriter& picture) {
    return ByteWriter().Zeros(32).Append(WriteRGB5A3(picture, BannerWidth));
}

ByteWriter WriteIconFile(const std::vector<IconTexture>& textures) {
    constexpr u32 Version = 0x0020AF30, HeaderSize = 12, DescriptorSize = 8, SamplingSize = 24, PaletteRGB5A3 = 2;
    ByteWriter out;
    out.U32(Version).U32(u32(textures.size())).U32(HeaderSize).Zeros(textures.size() * DescriptorSize);
    for (size_t descriptor = HeaderSize; const IconTexture& texture : textures) {
        // The descriptors were reserved as zeros, since offsets are known only now. Without a
        // palette, the second field stays 0.
        out.SetU32(descriptor, out.GetSize());
        out.U16(texture.height).U16(texture.width).U32(texture.format);
        // The texels come after this field and the sampling block: with a single texture, the
        // field is at 28 and they start at 28 + 4 + 24 = 56.
        out.U32(out.GetSize() + 4 + SamplingSize).Zeros(SamplingSize).Bytes(texture.texels);
        if (!texture.palette.empty()) {
            out.SetU32(descriptor + 4, out.GetSize());
            out.U16(u16(texture.palette.size() / 2)).U16(0).U32(PaletteRGB5A3);
            out.U32(out.GetSize() + 4).Bytes(texture.palette);
        }
        descriptor += DescriptorSize;
    }
    return out;
}
