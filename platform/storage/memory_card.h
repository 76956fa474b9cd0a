/// The two slots for memory cards. A card is a folder of the host (card_folder.h).
///
/// - A card must be mounted before any call but a probe. A broken card can be mounted, too, so that it can be
///   formatted.
/// - A new file is a draft, which isn't on the card until its status is set. Setting the status replaces the old file
///   of that name in one step, so neither an error nor the end of the program can leave half a file.
/// - A call that ends in Async only starts something. If it answers Ready, its callback gets the result later, with
///   the completions (worker_threads.h), unless the card is unmounted before. Each slot runs one such call at a time,
///   and the call's buffer must stay until the callback.
#pragma once

#include "NumberTypes.h"
#include <filesystem>
#include <functional>
#include <span>
#include <string_view>

enum class CardResult : u8 { Ready, Busy, NoCard, WrongDevice, Broken, Encoding, NoFile, NoSpace, IoError };
using CardCallback = std::function<void(CardResult)>;

inline constexpr u32 CardSlots = 2;
inline constexpr s32 CardMaxFiles = 127;
inline constexpr size_t CardMaxName = 32;

/// The format of a picture, as two bits in a status.
namespace CardPicture {
enum : u8 { None = 0, C8 = 1, RGB5A3 = 2, Mask = 3 };
}

/// Where a file contains its comment and its pictures, which the console's card screen shows.
struct CardPictures {
    static constexpr u32 Nowhere = ~0u;
    static constexpr u8 Bounce = 4; ///< a bit of bannerFormat: the icon's frames play forwards and then backwards

    /// The offset of the data behind the pictures.
    u32 dataOffset() const;

    u32 commentAddress = Nowhere;
    u32 iconAddress = Nowhere; ///< where the pictures begin: the banner, then the icon's frames and their palette
    u8 bannerFormat = CardPicture::None;
    u16 iconFormats = 0, iconSpeeds = 0; ///< two bits for each frame, the first frame lowest
};

struct CardStatus {
    char name[CardMaxName + 1] = {};
    char gameCode[5] = {}, makerCode[3] = {};
    u32 length = 0;
    CardPictures pictures;
    s64 changed = 0; ///< when the file was last written; a later time is a higher number
};

struct CardFile {
    u32 slot = 0;
    s32 number = -1;
    u32 length = 0;
};

/// Puts the cards of the settings into their slots, and ends every fault.
void CARDInit();

/// Whether anything is in the slot.
bool CARDProbe(u32 slot);
/// Ready, Busy, NoCard or WrongDevice.
CardResult CARDProbeEx(u32 slot);
CardResult CARDMount(u32 slot);
CardResult CARDMountAsync(u32 slot, CardCallback done);
/// Also drops the draft of a new file, and an Async call that hasn't finished: it does nothing more, and its callback
/// never runs.
void CARDUnmount(u32 slot);
CardResult CARDCheck(u32 slot);
CardResult CARDCheckAsync(u32 slot, CardCallback done);
CardResult CARDFormat(u32 slot);
CardResult CARDFormatAsync(u32 slot, CardCallback done);
/// The size is a power of two.
CardResult CARDGetSectorSize(u32 slot, u32& size);
CardResult CARDFreeBlocks(u32 slot, u32& bytes, s32& files);

// In these calls, `name` is a file of the game whose disc is in the drive. Other games may have files with the same
// name.
CardResult CARDOpen(u32 slot, const char* name, CardFile& file);
/// `size` must be whole sectors. The space of the file that will be replaced counts as free.
CardResult CARDCreate(u32 slot, const char* name, u32 size, CardFile& file);
CardResult CARDCreateAsync(u32 slot, const char* name, u32 size, CardFile& file, CardCallback done);
CardResult CARDDelete(u32 slot, const char* name);
CardResult CARDDeleteAsync(u32 slot, const char* name, CardCallback done);
// These start at the beginning of the file. Only a draft can be written.
CardResult CARDRead(const CardFile& file, std::span<u8> bytes);
CardResult CARDReadAsync(const CardFile& file, std::span<u8> bytes, CardCallback done);
CardResult CARDWrite(const CardFile& file, std::span<const u8> bytes);
CardResult CARDWriteAsync(const CardFile& file, std::span<const u8> bytes, CardCallback done);
/// Gives the status of a file on the card, whichever game it belongs to. The numbers of the files begin at 0.
CardResult CARDGetStatus(u32 slot, s32 number, CardStatus& status);
/// Completes a draft and puts it on the card.
CardResult CARDSetStatus(const CardFile& file, const CardPictures& pictures);
CardResult CARDSetStatusAsync(const CardFile& file, const CardPictures& pictures, CardCallback done);

// ---- What a test can do to a slot

void pullCard(u32 slot);
/// Also ends every fault of the slot.
void insertCard(u32 slot, const std::filesystem::path& folder);
/// `fault`: WrongDevice, Broken or Encoding. Formatting repairs the last two.
void setCardFault(u32 slot, CardResult fault);
/// Fills the free space, as if other games had used it.
void fillCard(u32 slot);
/// The next `probes` probes answer Busy.
void keepCardBusy(u32 slot, u32 probes);

/// The names for the log and for failCardCall.
inline constexpr std::string_view CardCallNames[] = {"any",        "mount",      "check",     "format", "sector-size",
                                                     "free-space", "open",       "create",    "delete", "read",
                                                     "write",      "get-status", "set-status"};
inline constexpr std::string_view CardResultNames[] = {"ready",    "busy",    "no-card",  "wrong-device", "broken",
                                                       "encoding", "no-file", "no-space", "io-error"};
/// Makes a later call fail: it does nothing but answer `result`. `call` is one of CardCallNames, and `n` says which of
/// these calls fails: 1 is the next one. With Busy, an Async call doesn't even start.
void failCardCall(u32 slot, std::string_view call, u32 n, CardResult result);
