/*
 * Picks the banner, the icon's frames and their palette out of the two picture files and builds
 * card files from them. SetPictures comes first and keeps only views of the bytes. Describe,
 * GetFileSize and Compose all work from those views, so a change to the layout in one of them
 * needs the same change in the others.
 */
#include "CardImage_Z.h"
#include "DataReader_Z.h"
#include "Log_Z.h"
#include <algorithm>

namespace {
constexpr u32 CommentSize = sizeof(CardComment_Z), LineLength = CommentSize / 2;
constexpr u32 BannerStart = 32, BannerSize = 96 * 32 * 2;
constexpr u32 IconSide = 32, IconPixels = IconSide * IconSide, PaletteSize = 512;
constexpr u32 SlowestSpeed = 3;
} // namespace

// Pads the first line with spaces and the second with zeros. The second takes at most 31
// characters, so the text always ends in a zero. Neither pointer may be null.
CardComment_Z MakeCardComment(const char* title, const char* comment) {
    CardComment_Z lines{};
    std::fill_n(lines.begin(), LineLength, ' ');
    std::string_view(title).copy(lines.data(), LineLength);
    std::string_view(comment).copy(lines.data() + LineLength, LineLength - 1);
    return lines;
}

bool CardImage_Z::SetPictures(std::span<const u8> bannerFile, std::span<const u8> iconFile) {
    *this = {};
    if (bannerFile.size() < BannerStart + BannerSize) {
        LogLine("opening.bnr is too short: nothing can be saved");
        return false;
    }
    if (!GatherFrames(iconFile)) {
        *this = {};
        return false;
    }
    // The banner is set last, so HasPictures is true only when both files were accepted. An icon
    // file without a usable frame is accepted too.
    banner = bannerFile.subspan(BannerStart, BannerSize);
    return true;
}

// The icon's file. All offsets count from its start.
//     header       u32 version, number of textures, offset of the descriptors
//     descriptor   u32 offset of the image, offset of the palette or 0
//     image        u16 height, width; u32 format, offset of the texels; how it is sampled
//     palette      u16 number of entries, two bytes; u32 format, offset of the entries
bool CardImage_Z::GatherFrames(std::span<const u8> iconFile) {
    constexpr u32 Version = 0x0020AF30, FormatRGB5A3 = 5, FormatC8 = 9;
    const DataSource_Z source{.file = "Icon.tpl", .className = {}, .resource = {}};
    const auto at = [&](u32 offset) {
        DataReader_Z in(iconFile.data(), u32(iconFile.size()), &source);
        in.Skip(offset);
        return in;
    };

    DataReader_Z header = at(0);
    if (header.U32() != Version) header.Fail("it isn't a file of textures");
    const u32 count = header.U32(), descriptorsAt = header.U32();
    if (header.IsFailed()) return false;

    DataReader_Z descriptors = at(descriptorsAt);
    for (u32 i = 0; i < count && !frames.IsFull(); ++i) {
        const u32 imageAt = descriptors.U32(), paletteAt = descriptors.U32();
        if (descriptors.IsFailed()) return false;
        if (imageAt == 0) continue;
        DataReader_Z image = at(imageAt);
        const u32 height = image.U16(), width = image.U16(), format = image.U32(), texelsAt = image.U32();
        if (image.IsFailed()) return false;
        if (width != IconSide || height != IconSide || (format != FormatRGB5A3 && format != FormatC8)) continue;

        const u32 size = format == FormatC8 ? IconPixels : 2 * IconPixels;
        const u8* texels = at(texelsAt).View(size);
        if (!texels) return false;
        frames.Add({texels, size});
        // The card file has room for one palette, so the first C8 frame supplies it for all the
        // others.
        if (format != FormatC8 || !palette.empty()) continue;

        DataReader_Z colors = at(paletteAt);
        if (paletteAt == 0) colors.Fail("a frame lacks its palette");
        // Skips the number of entries, two bytes and the format. The full 512 bytes are taken,
        // whatever that number says.
        colors.Skip(8);
        const u32 entriesAt = colors.U32();
        const u8* entries = colors.IsFailed() ? nullptr : at(entriesAt).View(PaletteSize);
        if (!entries) return false;
        palette = {entries, PaletteSize};
    }
    return true;
}

CardPictures CardImage_Z::Describe() const {
    CardPictures pictures{.commentAddress = 0, .iconAddress = CommentSize, .bannerFormat = CardPicture::RGB5A3};
    for (s32 i = 0; i < frames.GetSize(); ++i) {
        const u32 format = frames[i].size() == IconPixels ? CardPicture::C8 : CardPicture::RGB5A3;
        // Each frame has two bits in both fields, so 8 frames fill the 16 bits. Three frames give
        // the speeds 3 + 12 + 48 = 63.
        pictures.iconFormats |= u16(format << 2 * i);
        pictures.iconSpeeds |= u16(SlowestSpeed << 2 * i);
    }
    return pictures;
}

u32 CardImage_Z::GetFileSize(u32 dataLength, u32 sectorSize) const {
    // With sectors of 8,192 bytes, a total of 8,191 gives one sector and 8,192 gives two. Loading
    // compares a file's length with this result, so another rule would reject existing saves.
    return sectorSize ? ((Describe().dataOffset() + dataLength) / sectorSize + 1) * sectorSize : 0;
}

void CardImage_Z::Compose(const CardComment_Z& comment, std::span<const u8> data, std::span<u8> file) const {
    // With a single frame of 1,024 bytes, the frame starts at 64 + 6,144 = 6,208, the palette at
    // 7,232 and the data at 7,744. Loading finds the data by the described offset, so this order
    // must match it.
    auto next = std::ranges::copy(comment, file.begin()).out;
    next = std::ranges::copy(banner, next).out;
    for (const std::span<const u8> frame : frames) next = std::ranges::copy(frame, next).out;
    next = std::ranges::copy(palette, next).out;
    next = std::ranges::copy(data, next).out;
    std::fill(next, file.end(), u8(0));
}
