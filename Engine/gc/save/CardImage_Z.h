/// The bytes of a file on a memory card:
///
///     64      two lines of 32 characters for the card screen
///     6,144   the banner, 96 x 32
///             up to 8 frames of the icon, 32 x 32, of 2,048 bytes or, with a palette, 1,024
///     512     that palette, if any frame has one
///             the data, then zeros to the end of a sector
///
/// The pictures have the same form as on the disc.
#pragma once

#include "StaticArray_Z.h"
#include "memory_card.h"
#include <array>

using CardComment_Z = std::array<char, 64>;
/// Makes the text for the card screen from two lines, which are cut to fit.
CardComment_Z MakeCardComment(const char* title, const char* comment);

/// Composes files for the memory card. It only points into the disc's two picture files, so their bytes must stay in
/// memory.
class CardImage_Z {
public:
    /// Takes the pictures from the two files. False, with a line in the log, when a file is cut or damaged. Textures
    /// that can't be a frame of the icon are left out.
    bool SetPictures(std::span<const u8> bannerFile, std::span<const u8> iconFile);
    bool HasPictures() const { return !banner.empty(); }

    /// The size in bytes of a file for that much data: a multiple of the sector size. There is always some space left
    /// at the end, so data that would fill the last sector exactly gets one more. Answers 0 for a sector size of 0.
    u32 GetFileSize(u32 dataLength, u32 sectorSize) const;
    /// The description of the pictures for the file's status.
    CardPictures Describe() const;
    /// Fills the whole `file`, which has the size that GetFileSize gives.
    void Compose(const CardComment_Z& comment, std::span<const u8> data, std::span<u8> file) const;

private:
    bool GatherFrames(std::span<const u8> iconFile);

    std::span<const u8> banner;
    StaticArray_Z<std::span<const u8>, 8> frames;
    std::span<const u8> palette;
};
