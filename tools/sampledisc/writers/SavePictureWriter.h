/// Writes the two files that have the banner and the icon of saves.
#pragma once

#include "MaterialWriter.h"

constexpr u32 BannerWidth = 96, IconWidth = 32, SavePictureHeight = 32;

struct IconTexture {
    enum Format : u32 { RGB5A3 = 5, C8 = 9 };
    static IconTexture From(const BitmapWriter& picture);

    u16 width = IconWidth, height = SavePictureHeight;
    u32 format = RGB5A3;
    std::string texels = {}, palette = {};
};

/// "opening.bnr"
ByteWriter WriteBanner(const BitmapWriter& picture);
/// "Icon.tpl"
ByteWriter WriteIconFile(const std::vector<IconTexture>& textures);
