/// The two slots for memory cards. A card is a folder of the host (card_folder.h).
///
/// - A card is mounted before anything else is asked of it. A broken one is mounted all the same, for a format.
/// - A file that is created stays a draft, which nobody else sees, until its status is set. In that one step it takes
///   the place of the file of its name: no failure, and no end of the program, leaves half a file.
/// - A call that ends in Async only starts. When it answers Ready, its callback comes at a later frame end with the
///   result, unless the card is unmounted before. One such call runs at a time; its buffer must stay until then.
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

/// Two bits in a status.
namespace CardPicture {
enum : u8 { None = 0, C8 = 1, RGB5A3 = 2, Mask = 3 };
}

/// Where the console's card screen finds what it shows of a file.
struct CardPictures {
    static constexpr u32 Nowhere = ~0u;
    static constexpr u8 Bounce = 4; ///< in the banner's format: the icon's frames run there and back

    /// Of what lies behind the pictures.
    u32 dataOffset() const;

    u32 commentAddress = Nowhere;
    u32 iconAddress = Nowhere; ///< the banner, then the icon's frames, then their palette
    u8 bannerFormat = CardPicture::None;
    u16 iconFormats = 0, iconSpeeds = 0; ///< two bits a frame, the first one lowest
};

struct CardStatus {
    char name[CardMaxName + 1] = {};
    char gameCode[5] = {}, makerCode[3] = {};
    u32 length = 0;
    CardPictures pictures;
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
/// Forgets the draft, and the call that runs.
void CARDUnmount(u32 slot);
CardResult CARDCheck(u32 slot);
CardResult CARDCheckAsync(u32 slot, CardCallback done);
CardResult CARDFormat(u32 slot);
CardResult CARDFormatAsync(u32 slot, CardCallback done);
/// A power of two.
CardResult CARDGetSectorSize(u32 slot, u32& size);
CardResult CARDFreeBlocks(u32 slot, u32& bytes, s32& files);

// Names are those of the game in the drive.
CardResult CARDOpen(u32 slot, const char* name, CardFile& file);
/// Of whole sectors. The room of the file that it is to replace counts as free.
CardResult CARDCreate(u32 slot, const char* name, u32 size, CardFile& file);
CardResult CARDCreateAsync(u32 slot, const char* name, u32 size, CardFile& file, CardCallback done);
CardResult CARDDelete(u32 slot, const char* name);
CardResult CARDDeleteAsync(u32 slot, const char* name, CardCallback done);
// From the file's start on. Only a draft can be written.
CardResult CARDRead(const CardFile& file, std::span<u8> bytes);
CardResult CARDReadAsync(const CardFile& file, std::span<u8> bytes, CardCallback done);
CardResult CARDWrite(const CardFile& file, std::span<const u8> bytes);
CardResult CARDWriteAsync(const CardFile& file, std::span<const u8> bytes, CardCallback done);
/// Of any game's file, by its number from 0 on.
CardResult CARDGetStatus(u32 slot, s32 number, CardStatus& status);
/// Ends a draft: now it is on the card.
CardResult CARDSetStatus(const CardFile& file, const CardPictures& pictures);
CardResult CARDSetStatusAsync(const CardFile& file, const CardPictures& pictures, CardCallback done);

// ---- What a test can do to a slot

void pullCard(u32 slot);
/// Also ends every fault of the slot.
void insertCard(u32 slot, const std::filesystem::path& folder);
/// WrongDevice; or Broken or Encoding, which a format mends.
void setCardFault(u32 slot, CardResult fault);
/// Other games take all the room that is left.
void fillCard(u32 slot);
/// So many next probes answer Busy.
void keepCardBusy(u32 slot, u32 probes);

/// As the log and failCardCall know them.
inline constexpr std::string_view CardCallNames[] = {"any",        "mount",      "check",     "format", "sector-size",
                                                     "free-space", "open",       "create",    "delete", "read",
                                                     "write",      "get-status", "set-status"};
inline constexpr std::string_view CardResultNames[] = {"ready",    "busy",    "no-card",  "wrong-device", "broken",
                                                       "encoding", "no-file", "no-space", "io-error"};
/// The n-th such call from now on, counted from 1, does nothing and gives this result. Busy keeps it from starting.
void failCardCall(u32 slot, std::string_view call, u32 n, CardResult result);
