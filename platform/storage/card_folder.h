/// A memory card as it lies on the host:
///
///     card.txt                     sector size, size and condition; a folder without it is a good card of 16 MB
///     GAMEMK-Save Game 1.save      a file's bytes; game code and maker code stand before its name
///     GAMEMK-Save Game 1.status    where its pictures are, as text
///
/// A folder that isn't there is an empty card; it is made when the first file is stored. Whatever else lies in the
/// folder is left alone. What goes wrong on the host is told on the terminal. Several programs may share a folder.
#pragma once

#include "memory_card.h"
#include <vector>

struct CardFolder {
    /// False when the host doesn't let us in.
    bool canBeRead() const;
    /// Reads what the card holds. False when it is broken.
    bool scan();
    bool read(const CardStatus& file, std::span<u8> bytes) const;

    // Ready, or why the host refuses: NoSpace when it has no room, else IoError.
    /// Afterwards the folder holds the new file or, if this fails or the program dies in it, the old one.
    CardResult store(const CardStatus& file, std::span<const u8> bytes) const;
    CardResult remove(const CardStatus& file) const;
    CardResult format() const;

    std::filesystem::path path;
    u32 sectorSize = 0, size = 0;
    std::vector<CardStatus> files; ///< by name
};
