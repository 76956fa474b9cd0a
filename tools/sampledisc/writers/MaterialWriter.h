/// Writes pictures, materials and their animations. A picture made of colours:
///
///     BitmapWriter planks(64, 64);
///     planks.SetPixel(3, 5, {120, 80, 40});
///     archive.Add("Bitmap_Z", "ATTIC>PLANKS", LinkBlock("PLANKS"), planks);
///     MaterialWriter floor{.bitmaps = {"ATTIC>PLANKS"}};
///     archive.Add("Material_Z", "ATTIC>FLOOR", LinkBlock("FLOOR", {"ATTIC>PLANKS"}), floor);
#pragma once

#include "TrackWriter.h"
#include <algorithm>
#include <array>

class BitmapWriter {
public:
    struct Pixel {
        u8 r = 0, g = 0, b = 0, a = 255;
        bool operator==(const Pixel&) const = default;
    };
    /// What the alpha of its pixels means.
    enum Transparency : u8 { Opaque = 0, CutOut = 1, Blended = 2 };

    /// Both sides must be multiples of 4.
    BitmapWriter(u32 newWidth, u32 newHeight, Transparency kind = Opaque)
        : width(newWidth), height(newHeight), transparency(kind), pixels(size_t(newWidth) * newHeight) {}

    BitmapWriter& SetPixel(u32 x, u32 y, const Pixel& pixel) { return pixels[size_t(y) * width + x] = pixel, *this; }
    const Pixel& GetPixel(u32 x, u32 y) const { return pixels[size_t(y) * width + x]; }
    u32 GetWidth() const { return width; }
    u32 GetHeight() const { return height; }
    /// Whether all pixels have the same colour.
    bool IsPlain() const { return std::ranges::count(pixels, pixels[0]) == std::ssize(pixels); }
    bool IsOpaque() const {
        return transparency == Opaque || std::ranges::all_of(pixels, [](const Pixel& pixel) { return pixel.a == 255; });
    }

    operator ByteWriter() const;

private:
    u32 width, height;
    Transparency transparency;
    std::vector<Pixel> pixels;
};

struct MaterialWriter {
    Vec3f diffuse = VEC3F_HALF; ///< with this value, white light shows the picture as it is
    f32 opacity = 1;
    Vec3f emissive = VEC3F_NULL; ///< light of its own
    Vec4f auxParams{0, 0, 0, 0}, params{0, 0, 0, 0};
    f32 rotation = 0;
    Vec2f offset = VEC2F_NULL, scale = VEC2F_ONE;
    u32 colFlag = 7;                         ///< plain, solid ground
    u32 renderFlags = 0x00800000;            ///< RenderFlag
    std::array<std::string, 4> bitmaps = {}; ///< resource names

    operator ByteWriter() const;
};

struct MaterialAnimWriter {
    u8 state = 0x20; ///< MaterialAnimFlag::DrivenByOwner
    f32 duration = 0;
    std::vector<KeyWriter<std::string>> bitmap = {}; ///< resource names
    std::vector<KeyWriter<Vec2f>> offset = {}, scale = {};
    std::vector<KeyWriter<f32>> rotation = {}; ///< radians, below 8
    std::vector<KeyWriter<Vec3f>> diffuse = {}, emissive = {};
    std::vector<KeyWriter<f32>> opacity = {};
    std::vector<KeyWriter<Vec4f>> auxParams = {}, params = {};
    std::vector<KeyWriter<u32>> colFlag = {}, renderFlags = {}, auxFlag = {};
    std::string material = {};

    operator ByteWriter() const;
};
