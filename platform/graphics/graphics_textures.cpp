// Decodes the console's texels for the graphics card, and binds textures to the texture units.
#include "finer_letters.h"
#include "graphics_internal.h"
#include "host_settings.h"
#include "packed_floats.h"
#include "video_output.h"

#include <algorithm>
#include <array>
#include <cstring>

namespace {

// Turns texels in the console's tiled formats into plain RGBA pictures and keeps them as OpenGL
// textures. GXLoadTexObj decodes and uploads a texture that isn't on the card yet, or whose
// palette or need for enlarged letters has changed, and notes it in a texture unit; applyTextures
// later binds what differs from the driver's state. Both work on the shared `textures`, so
// openTextures must run first, with an OpenGL context current. prepareTexture and updatePlane skip
// the decoding: they size a texture and fill it with rows of plain bytes.
constexpr u32 UnitCount = 3;

// `texture` is what was loaded last, `sent` what OpenGL has bound. They may differ between a load
// and the next applyTextures, which compares them to avoid needless binding.
struct TextureUnit {
    GLuint texture = 0; // 0: plain white
    const void* texels = nullptr;
    bool refined = false;
    GLuint sent = 0;
};

struct Textures {
    TextureUnit units[UnitCount];
    GXTlutObj palette;
    Picture decoded; ///< the texture that is being decoded; the next one reuses its memory
    GLuint white = 0, missing = 0;
    GLint largest = 0;
    size_t finerBytes = 0; ///< of all enlarged letters, without their mipmaps
    f32 mostStretched = 1;
};
Textures textures;

// ---- Texels

struct Texel {
    // The order matters: rows of texels are copied byte for byte into a picture, which setPixels
    // uploads as GL_RGBA.
    u8 r, g, b, a;
};

// Repeating the high bits in the low ones stretches each range to exactly 0 to 255: expand5(31) is
// 248 | 7 = 255, where a shift alone would stop at 248. The argument must fit the named number of
// bits.
constexpr u8 expand3(u32 v) { return u8(v << 5 | v << 2 | v >> 1); }
constexpr u8 expand4(u32 v) { return u8(v << 4 | v); }
constexpr u8 expand5(u32 v) { return u8(v << 3 | v >> 2); }
constexpr u8 expand6(u32 v) { return u8(v << 2 | v >> 4); }

Texel fromRGB565(u16 v) { return {expand5(v >> 11), expand6(v >> 5 & 63), expand5(v & 31), 255}; }

// If the top bit is set, the texel is opaque, and each colour has 5 bits. Otherwise, its alpha has 3 bits, and each
// colour has 4.
Texel fromRGB5A3(u16 v) {
    if (v & 0x8000) return {expand5(v >> 10 & 31), expand5(v >> 5 & 31), expand5(v & 31), 255};
    // The top bit is clear here, so v >> 12 is at most 7: 0x7FFF becomes opaque white, and 0x0FFF
    // white with alpha 0.
    return {expand4(v >> 8 & 15), expand4(v >> 4 & 15), expand4(v & 15), expand3(v >> 12)};
}

// The 8 x 8 tiles need all 64 places. Decoders of smaller tiles fill only the first 32 or 16.
constexpr u32 LargestTile = 64;
using Tile = std::array<Texel, LargestTile>;

struct Palette {
    // Always 256 entries, so that no index byte can reach beyond them. Those that a short palette
    // doesn't fill stay transparent black.
    std::array<Texel, 256> colors = {};

    explicit Palette(const GXTlutObj& palette) {
        const size_t count = std::min(palette.entries.size() / 2, colors.size());
        for (size_t i = 0; i < count; i++) {
            const u16 entry = loadU16(&palette.entries[2 * i]);
            colors[i] = palette.format == GXTlutFmt::RGB565 ? fromRGB565(entry) : fromRGB5A3(entry);
        }
    }
};

void decodeC4(const u8* from, const Palette& palette, Tile& tile) {
    // The left texel of each pair is in the high four bits: 0x2F gives colour 2, then colour 15.
    for (u32 i = 0; i < 64; i += 2) {
        tile[i] = palette.colors[from[i / 2] >> 4];
        tile[i + 1] = palette.colors[from[i / 2] & 15];
    }
}

void decodeC8(const u8* from, const Palette& palette, Tile& tile) {
    for (u32 i = 0; i < 32; i++) tile[i] = palette.colors[from[i]];
}

void decodeI8(const u8* from, const Palette&, Tile& tile) {
    // The brightness serves as alpha too, so darker texels are also more transparent.
    for (u32 i = 0; i < 32; i++) tile[i] = {from[i], from[i], from[i], from[i]};
}

void decodeRGB565(const u8* from, const Palette&, Tile& tile) {
    for (u32 i = 0; i < 16; i++) tile[i] = fromRGB565(loadU16(from + 2 * i));
}

void decodeRGB5A3(const u8* from, const Palette&, Tile& tile) {
    for (u32 i = 0; i < 16; i++) tile[i] = fromRGB5A3(loadU16(from + 2 * i));
}

// 16 pairs of alpha and red, then 16 pairs of green and blue.
void decodeRGBA8(const u8* from, const Palette&, Tile& tile) {
    for (u32 i = 0; i < 16; i++) tile[i] = {from[2 * i + 1], from[32 + 2 * i], from[33 + 2 * i], from[2 * i]};
}

// Four blocks of 4 x 4 texels: two colours, then two bits for each texel. These choose one of the colours, a mixture of
// them, or a transparent texel.
void decodeCMPR(const u8* from, const Palette&, Tile& tile) {
    for (u32 block = 0; block < 4; block++, from += 8) {
        const u16 code0 = loadU16(from), code1 = loadU16(from + 2);
        const Texel a = fromRGB565(code0), b = fromRGB565(code1);
        const auto mix = [&](u32 partA, u32 partB) {
            const auto part = [&](u8 x, u8 y) { return u8((x * partA + y * partB) / (partA + partB)); };
            return Texel{part(a.r, b.r), part(a.g, b.g), part(a.b, b.b), 255};
        };
        // The order of the two codes selects the mode; equal codes count as not opaque. With reds
        // of 255 and 0, the opaque mode adds 170 and 85, the other one 127 and a transparent
        // texel.
        const bool opaque = code0 > code1;
        const Texel choices[] = {a, b, opaque ? mix(2, 1) : mix(1, 1), opaque ? mix(1, 2) : Texel{0, 0, 0, 0}};
        // The tile is 8 texels wide, so the lower blocks start 4 * 8 = 32 places on. Block 3
        // starts at 36: row 4, column 4.
        const u32 corner = (block >> 1) * 32 + (block & 1) * 4;
        for (u32 i = 0; i < 16; i++) {
            // Each row of a block has one byte, with the leftmost texel in its top two bits. Texel
            // 5 reads from[5] >> 4 & 3 and goes to corner + 9.
            tile[corner + i / 4 * 8 + i % 4] = choices[from[4 + i / 4] >> (6 - 2 * (i % 4)) & 3];
        }
    }
}

// `decode` reads `tileBytes` bytes and writes the tile row by row, `tileWidth` texels in each.
// decodeTexels relies on that when it copies rows.
struct TexelFormat {
    u8 tileWidth, tileHeight, tileBytes;
    void (*decode)(const u8* from, const Palette& palette, Tile& tile);
};
constexpr TexelFormat Formats[] = {
    // in the order of GXTexFmt
    {8, 4, 32, decodeI8}, {4, 4, 32, decodeRGB565}, {4, 4, 32, decodeRGB5A3}, {4, 4, 64, decodeRGBA8},
    {8, 8, 32, decodeC4}, {8, 4, 32, decodeC8},     {8, 8, 32, decodeCMPR},
};

bool fits(const GXTexObj& texture) {
    return texture.width > 0 && texture.height > 0 &&
           texture.texels.size() >= GXGetTexBufferSize(texture.width, texture.height, texture.format);
}

// ---- On the graphics card

void bindForChange(GLuint texture) {
    // Changes borrow unit 0. Recording this in `sent` lets applyTextures notice that the unit
    // needs its own texture back.
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, texture);
    textures.units[0].sent = texture;
}

GLuint createTexture(GXTexFilter minFilter, GXTexFilter magFilter, GXTexWrapMode wrapS, GXTexWrapMode wrapT) {
    // Indexed by the value of GXTexFilter, so both must keep the same order.
    constexpr GLint filters[] = {GL_NEAREST, GL_LINEAR, GL_LINEAR_MIPMAP_LINEAR};
    const auto wrap = [](GXTexWrapMode w) { return w == GXTexWrapMode::Repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE; };
    GLuint name;
    glGenTextures(1, &name);
    bindForChange(name);
    // setPixels fills only level 0, so OpenGL is told that there are no others.
    if (minFilter != GXTexFilter::Mipmapped) glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, 0);
    if (minFilter == GXTexFilter::Mipmapped && drawsSmoothly() && textures.mostStretched > 1) {
        // The highest anisotropy. Without anisotropic filtering, a floor that leads away from the camera would be
        // blurred, because it is squeezed in one direction only.
        constexpr f32 MostStretched = 8;
        glTexParameterf(GL_TEXTURE_2D, GL_TEXTURE_MAX_ANISOTROPY_EXT, std::min(textures.mostStretched, MostStretched));
    }
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, filters[u8(minFilter)]);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filters[u8(magFilter)]);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap(wrapS));
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap(wrapT));
    return name;
}

void setPixels(GLint stored, u32 width, u32 height, GLenum layout, const void* pixels) {
    glTexImage2D(GL_TEXTURE_2D, 0, stored, GLsizei(width), GLsizei(height), 0, layout, GL_UNSIGNED_BYTE, pixels);
}

size_t finerBytesOf(const GXTexObj& texture) {
    // Added in makeResident and subtracted in releaseTexture, so a texture's size must not change
    // in between.
    return size_t(texture.width) * texture.height * FinerTexels * FinerTexels * sizeof(Texel);
}

bool wantsFinerTexels(const GXTexObj& texture) {
    constexpr size_t MostFinerBytes = 256 << 20;
    if (!texture.letters || frameSize().height <= s32(FrameHeight)) return false;
    // Its bytes are already in the total. Counted again, a texture of 60 MiB in a total of 200
    // would seem to need 260, exceed the limit and lose its finer letters at its next load.
    if (texture.resident && texture.refined) return true;
    return std::max(texture.width, texture.height) * s32(FinerTexels) <= textures.largest &&
           textures.finerBytes + finerBytesOf(texture) <= MostFinerBytes;
}

void makeResident(GXTexObj& texture) {
    Picture& picture = textures.decoded;
    if (!decodeTexels(texture, textures.palette, picture) || texture.width > textures.largest ||
        texture.height > textures.largest) {
        if (texture.width > 0) {
            reportOnce(texture.texels.data(), 0, "texture: %u x %u texels of format %u don't fit their %zu bytes",
                       texture.width, texture.height, u32(texture.format), texture.texels.size());
        }
        // A shared texture, but not 0, so the next load doesn't try to decode the same texels
        // again.
        texture.resident = textures.missing;
        return;
    }
    if (texture.refined) {
        picture = refineLetters(picture);
        textures.finerBytes += finerBytesOf(texture);
    }
    texture.resident = createTexture(texture.minFilter, texture.magFilter, texture.wrapS, texture.wrapT);
    setPixels(GL_RGBA8, picture.width, picture.height, GL_RGBA, picture.pixels.data());
    // Needs level 0 to be filled, and the texture still bound by createTexture.
    if (texture.minFilter == GXTexFilter::Mipmapped) glGenerateMipmap(GL_TEXTURE_2D);
}

bool usesPalette(GXTexFmt format) { return format == GXTexFmt::C4 || format == GXTexFmt::C8; }

} // namespace

void openTextures() {
    glGetIntegerv(GL_MAX_TEXTURE_SIZE, &textures.largest);
    // Without the extension, `mostStretched` stays 1, and createTexture leaves anisotropy alone.
    if (epoxy_has_gl_extension("GL_EXT_texture_filter_anisotropic"))
        glGetFloatv(GL_MAX_TEXTURE_MAX_ANISOTROPY_EXT, &textures.mostStretched);
    const Texel white = {255, 255, 255, 255};
    textures.white = createTexture(GXTexFilter::Nearest, GXTexFilter::Nearest, {}, {});
    setPixels(GL_RGBA8, 1, 1, GL_RGBA, &white);

    constexpr u32 size = 8;
    Texel squares[size * size];
    for (u32 i = 0; i < size * size; i++) {
        // Adding the row number shifts every other row by one square. With `i` alone, the even
        // width would give stripes instead of a chequered pattern.
        squares[i] = (i + i / size) & 1 ? Texel{255, 0, 200, 255} : Texel{40, 0, 30, 255};
    }
    textures.missing =
        createTexture(GXTexFilter::Nearest, GXTexFilter::Nearest, GXTexWrapMode::Repeat, GXTexWrapMode::Repeat);
    setPixels(GL_RGBA8, size, size, GL_RGBA, squares);
}

void applyTextures() {
    for (u32 i = 0; i < UnitCount; i++) {
        TextureUnit& unit = textures.units[i];
        // A unit without a texture gets the white one.
        const GLuint wanted = unit.texture ? unit.texture : textures.white;
        if (unit.sent == wanted) continue;
        unit.sent = wanted;
        glActiveTexture(GL_TEXTURE0 + i);
        glBindTexture(GL_TEXTURE_2D, wanted);
        counts().textureChanges++;
    }
}

const void* loadedTexels(u32 unit) { return textures.units[unit].texels; }
bool hasRefinedLetters() { return textures.units[0].refined; }

// ---- Calls

u64 GXGetTexBufferSize(u32 width, u32 height, GXTexFmt format) {
    const TexelFormat& layout = Formats[u8(format)];
    // Tiles at the edges are stored whole, so both counts round up: 10 x 5 texels of C4 take 2 x 1
    // tiles, or 64 bytes.
    const u64 columns = (width + layout.tileWidth - 1) / layout.tileWidth;
    const u64 rows = (height + layout.tileHeight - 1) / layout.tileHeight;
    return columns * rows * layout.tileBytes;
}

bool decodeTexels(const GXTexObj& texture, const GXTlutObj& palette, Picture& picture) {
    // This check is what keeps `from` within the texels below. On failure, `picture` is left as it
    // was.
    if (!fits(texture)) return false;
    const TexelFormat& layout = Formats[u8(texture.format)];
    const Palette colors(usesPalette(texture.format) ? palette : GXTlutObj());
    picture.width = texture.width;
    picture.height = texture.height;
    picture.pixels.resize(size_t(texture.width) * texture.height * sizeof(Texel));

    const u8* from = texture.texels.data();
    Tile tile;
    for (u32 top = 0; top < texture.height; top += layout.tileHeight) {
        const u32 rows = std::min<u32>(layout.tileHeight, texture.height - top);
        // `from` runs on through all rows of tiles, because they are stored left to right, then
        // top to bottom.
        for (u32 left = 0; left < texture.width; left += layout.tileWidth, from += layout.tileBytes) {
            layout.decode(from, colors, tile);
            // Cuts off what lies beyond the picture: at a width of 10, the second tile of 8 gives
            // only 2 columns.
            const u32 columns = std::min<u32>(layout.tileWidth, texture.width - left);
            for (u32 row = 0; row < rows; row++) {
                std::memcpy(&picture.pixels[(size_t(top + row) * texture.width + left) * sizeof(Texel)],
                            &tile[row * layout.tileWidth], columns * sizeof(Texel));
            }
        }
    }
    return true;
}

void GXInitTexObj(GXTexObj& texture, std::span<const u8> texels, u16 width, u16 height, GXTexFmt format,
                  GXTexWrapMode wrapS, GXTexWrapMode wrapT) {
    // Must come first: the assignment overwrites the texture's name and size, which are needed to
    // delete it and to correct `finerBytes`.
    releaseTexture(texture);
    texture = {.texels = texels, .width = width, .height = height, .format = format, .wrapS = wrapS, .wrapT = wrapT};
}

void GXInitTexObjLOD(GXTexObj& texture, GXTexFilter minFilter, GXTexFilter magFilter) {
    // Read only when the texture is created. One that is already on the card keeps its filters
    // until it is released and loaded again.
    texture.minFilter = minFilter;
    texture.magFilter = magFilter;
}

void GXInitTlutObj(GXTlutObj& palette, std::span<const u8> entries, GXTlutFmt format) { palette = {entries, format}; }
// Applies to textures loaded after this call, so a palette must be loaded before the textures that
// use it.
void GXLoadTlut(const GXTlutObj& palette) { textures.palette = palette; }

void GXLoadTexObj(GXTexObj& texture, GXTexMapID map) {
    // Palettes are told apart by the address of their entries, not by their colours.
    const void* palette = usesPalette(texture.format) ? textures.palette.entries.data() : nullptr;
    const bool refined = wantsFinerTexels(texture);
    if (texture.resident && (texture.usedPalette != palette || texture.refined != refined)) releaseTexture(texture);
    if (!texture.resident && hostSettings().draws) { // if nothing is drawn, the driver needs no textures
        // Both are set before makeResident, which reads `refined`, and are compared at the next
        // load.
        texture.usedPalette = palette;
        texture.refined = refined;
        makeResident(texture);
    }
    TextureUnit& unit = textures.units[u8(map)];
    unit.texture = texture.resident;
    unit.texels = texture.texels.data();
    unit.refined = refined;
}

void releaseTexture(GXTexObj& texture) {
    if (texture.resident == 0) return;
    // The chequered texture is shared and was never counted in `finerBytes`, so it is neither
    // deleted nor subtracted.
    if (texture.resident != textures.missing) {
        glDeleteTextures(1, &texture.resident);
        if (texture.refined) textures.finerBytes -= finerBytesOf(texture);
    }
    for (TextureUnit& unit : textures.units) {
        if (unit.texture == texture.resident) unit.texture = 0;
        // OpenGL may give a deleted name to a new texture. If the old one were still noted here,
        // applyTextures would take the new one for bound and skip it.
        if (unit.sent == texture.resident) unit.sent = 0;
    }
    texture.resident = 0;
}

void prepareTexture(GXTexObj& texture, u32 width, u32 height, GLint storage) {
    // The storage is reused while the size stays the same. Either way, the texture ends up bound
    // to the active unit 0, as updatePlane needs.
    if (texture.resident && (texture.width != width || texture.height != height)) releaseTexture(texture);
    if (texture.resident) {
        bindForChange(texture.resident);
        return;
    }
    texture.width = u16(width);
    texture.height = u16(height);
    texture.resident =
        createTexture(GXTexFilter::Linear, texture.magFilter, GXTexWrapMode::Clamp, GXTexWrapMode::Clamp);
    setPixels(storage, width, height, GL_RED, nullptr);
}

void updatePlane(GXTexObj& texture, const u8* pixels, u32 width, u32 height, u32 bytesPerRow) {
    prepareTexture(texture, width, height, GL_R8);
    // OpenGL counts this in pixels, which equals bytes here because GL_RED has one byte for each
    // pixel.
    glPixelStorei(GL_UNPACK_ROW_LENGTH, GLint(bytesPerRow));
    glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, GLsizei(width), GLsizei(height), GL_RED, GL_UNSIGNED_BYTE, pixels);
    // The setting is global. Back at 0, it lets setPixels read rows that are exactly as long as
    // the picture is wide.
    glPixelStorei(GL_UNPACK_ROW_LENGTH, 0);
}
