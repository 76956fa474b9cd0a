/// A memory card, which is a folder of the host:
///
///     card.txt                     sector size, size and condition; a folder without it is a good card of 16 MB
///     GAMEMK-Save Game 1.save      the content of a file; game code and maker code come before its name
///     GAMEMK-Save Game 1.status    where the file's pictures are, as text
///
/// A folder that doesn't exist is an empty card; it is made when the card is first written. Other files in the folder
/// are left alone. The terminal shows what goes wrong on the host. Several programs may share a folder.
#pragma once

#include "memory_card.h"
#include <vector>

struct CardFolder {
    /// False when the host denies access to the folder.
    bool canBeRead() const;
    /// Reads the sizes and the list of files. False when the card is broken.
    bool scan();
    bool read(const CardStatus& file, std::span<u8> bytes) const;

    // These answer Ready, or why the host refuses: NoSpace when it has no room, else IoError.
    /// Stores a file in the place of an old one of that name. If this fails, the old file stays. Even if the program
    /// ends meanwhile, no half file is left.
    CardResult store(const CardStatus& file, std::span<const u8> bytes) const;
    CardResult remove(const CardStatus& file) const;
    CardResult format() const;

    std::filesystem::path path;
    u32 sectorSize = 0, size = 0;
    std::vector<CardStatus> files; ///< sorted by game and name
};
