/*
 * Makes a texture object for a bitmap the first time it is drawn and reuses it after that. The
 * link runs both ways: the bitmap remembers its slot number and the slot points back at the
 * bitmap, so both ends must change together. LoadTexture marks what it binds as used; BeginRender
 * clears those marks, and Minimize removes the slots left without one. A removed bitmap gets a new
 * slot at its next draw.
 */
#include "TextureManager_Z.h"
#include "Bitmap_Z.h"

static GXTexFmt TextureFormat(u8 bitmapFormat) {
    switch (bitmapFormat) {
    case BitmapFormat::Index4: return GXTexFmt::C4;
    case BitmapFormat::Index8: return GXTexFmt::C8;
    case BitmapFormat::RGB5A3:
    case BitmapFormat::ARGB4444: return GXTexFmt::RGB5A3;
    case BitmapFormat::RGB565: return GXTexFmt::RGB565;
    case BitmapFormat::Compressed: return GXTexFmt::CMPR;
    case BitmapFormat::Intensity: return GXTexFmt::I8;
    default: return GXTexFmt::RGBA8;
    }
}

s16 TextureManager_Z::AddTexture(Bitmap_Z& bitmap, GXTexWrapMode s, GXTexWrapMode t) {
    constexpr s32 MaxSlot = 0x7FFF;
    const s32 slot = textures.Add();
    // Slot numbers travel as s16, and a negative one means no texture. Slot 32,768 would turn into
    // -32,768, so it is given back at once and the bitmap stays without a texture.
    if (slot > MaxSlot) textures.Remove(slot);
    if (slot < 0 || slot > MaxSlot) return -1;

    Texture_Z& texture = textures[slot];
    texture.bitmap = &bitmap;
    // Textures of this format can't be drawn. They get no texels, so that pink squares are shown instead.
    const bool drawable = bitmap.GetFormat() != BitmapFormat::RGBA5551;
    GXInitTexObj(texture.texture, {bitmap.GetDatas(), drawable ? bitmap.GetBlockSize() : 0}, u16(bitmap.GetWidth()),
                 u16(bitmap.GetHeight()), TextureFormat(bitmap.GetFormat()), s, t);
    const GXTexFilter filter = bitmap.GetFlag() & BitmapFlag::Smooth ? GXTexFilter::Linear : GXTexFilter::Nearest;
    // Cut-out pictures get no mipmaps, because their holes would close up in the smaller sizes.
    const bool shrinks = filter == GXTexFilter::Linear && bitmap.GetTransp() != BitmapTransp_Z::CutOut;
    GXInitTexObjLOD(texture.texture, shrinks ? GXTexFilter::Mipmapped : filter, filter);
    texture.texture.letters = bitmap.HasLetters() && filter == GXTexFilter::Linear;
    if (bitmap.GetPalette()) {
        const bool opaque = bitmap.GetPaletteFormat() == Bitmap_Z::PaletteRGB565;
        GXInitTlutObj(texture.palette, {bitmap.GetPalette(), size_t(bitmap.GetPalSize()) * 2},
                      opaque ? GXTlutFmt::RGB565 : GXTlutFmt::RGB5A3);
    }
    bitmap.SetTextureSlot(s16(slot));
    return s16(slot);
}

void TextureManager_Z::LoadTexture(Bitmap_Z* bitmap, GXTexWrapMode s, GXTexWrapMode t, GXTexMapID map) {
    s16 slot = bitmap->GetTextureSlot();
    if (slot < 0) slot = AddTexture(*bitmap, s, t);
    if (slot < 0) return;
    Texture_Z& texture = textures[slot];
    texture.used = true;
    if (!texture.palette.entries.empty()) GXLoadTlut(texture.palette);
    GXLoadTexObj(texture.texture, map);
}

void TextureManager_Z::LoadStandIn(bool isMissing, GXTexMapID map) {
    // Texels are stored in tiles of 4 x 4, so even a 1 x 1 texture in RGB565 needs 16 texels of 2
    // bytes, which is 32 bytes.
    static constexpr u8 White[] = {255, 255, 255, 255, 255, 255, 255, 255, 255, 255, 255, 255, 255, 255, 255, 255,
                                   255, 255, 255, 255, 255, 255, 255, 255, 255, 255, 255, 255, 255, 255, 255, 255};
    if (white.texels.empty())
        GXInitTexObj(white, White, 1, 1, GXTexFmt::RGB565, GXTexWrapMode::Repeat, GXTexWrapMode::Repeat);
    GXLoadTexObj(isMissing ? missing : white, map);
}

void TextureManager_Z::RemoveTexture(s16 slot) {
    if (!textures.IsUsed(slot)) return;
    // The bitmap must forget its number when the slot is freed; otherwise its next draw would use
    // a slot that may belong to another bitmap.
    textures[slot].bitmap->SetTextureSlot(-1);
    releaseTexture(textures[slot].texture);
    textures.Remove(slot);
}

void TextureManager_Z::BeginRender() {
    for (s32 i = textures.FindFirst(); i >= 0; i = textures.FindNext(i)) textures[i].used = false;
}

void TextureManager_Z::Minimize() {
    // The exchange clears each mark as it reads it, so a second call with no drawing in between
    // removes all the rest.
    for (s32 i = textures.FindFirst(); i >= 0; i = textures.FindNext(i))
        if (!std::exchange(textures[i].used, false)) RemoveTexture(s16(i));
    textures.Minimize();
}

void TextureManager_Z::Shut() {
    // RemoveTexture writes to each bitmap, so the bitmaps that still hold a slot must be alive
    // here.
    for (s32 i = textures.FindFirst(); i >= 0; i = textures.FindNext(i)) RemoveTexture(s16(i));
    textures.Flush();
    releaseTexture(white);
    releaseTexture(missing);
}
