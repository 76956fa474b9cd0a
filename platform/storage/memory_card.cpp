/*
 * Every card operation is a Call: a name for the log, what the slot must offer, and a function
 * that works on the slot. now() runs a Call at once, while later() reserves the slot and queues
 * the Call as a completion; both end in carryOut(), which tests the slot before the work starts. A
 * new file takes three steps: create makes a draft in memory, write fills it, and set-status
 * stores it in the card's folder. The slots are globals without a lock, so calls and completions
 * must stay on the main thread.
 */
#include "memory_card.h"
#include "card_folder.h"
#include "disc.h"
#include "event_log.h"
#include "host_settings.h"
#include "worker_threads.h"

#include <algorithm>
#include <cstring>
#include <optional>
#include <utility>

namespace {

using enum CardResult;

/// The file number of a draft: a new file that isn't on the card yet. The files on the card have lower numbers.
constexpr s32 DraftNumber = CardMaxFiles;

struct Draft {
    CardStatus status;
    std::vector<u8> bytes;
};

// What tests have set for a slot. The faults are independent: formatting ends only `card` and
// `full`, while a new card in the slot ends all of them.
struct Faults {
    CardResult card = Ready;
    bool full = false;
    u32 busyProbes = 0;
    std::string call; ///< the kind of call that fails, when callsLeft has counted down to 0
    u32 callsLeft = 0;
    CardResult callResult = Ready;
};

struct Slot {
    // Adds in 64 bits, so that many long files can't wrap the sum, and answers 0 rather than a
    // huge number if they exceed the card. A draft doesn't count as used.
    u32 freeBytes() const {
        u64 used = 0;
        for (const CardStatus& file : card.files) used += file.length;
        return faults.full || used > card.size ? 0 : card.size - u32(used);
    }

    CardFolder card; ///< without a path: the slot is empty
    bool mounted = false, broken = false;
    std::optional<Draft> draft;
    u32 runningCall = 0; ///< 0 for none
    Faults faults;
};

Slot slots[CardSlots];
// Shared by both slots and raised before use, so the first call is 1 and 0 stays free for "none".
u32 callsStarted = 0;

/// What a call needs: a card in the slot, a mounted card, or a mounted card without a fault.
enum class Needs : u8 { Card, Mounted, Sound };

// `name` must end in a zero, because the log prints its data() as a C string.
struct Call {
    std::string_view name;
    Needs needs;
    std::function<CardResult(Slot&)> work;
};

// WrongDevice comes before the test for an empty path, so a test can set it without inserting a
// card.
CardResult presence(u32 slot) {
    if (slot >= CardSlots) return NoCard;
    if (slots[slot].faults.card == WrongDevice) return WrongDevice;
    return slots[slot].card.path.empty() ? NoCard : Ready;
}

CardResult condition(const Slot& slot) {
    return slot.faults.card != Ready ? slot.faults.card : slot.broken ? Broken : Ready;
}

// Only calls of the chosen kind count down. With n = 2 for "read", the first read lowers callsLeft
// to 1 and works, the second lowers it to 0 and fails, and later ones work again.
CardResult takeFault(Faults& faults, std::string_view call) {
    const bool counts = faults.callsLeft > 0 && (faults.call == call || faults.call == "any");
    return counts && --faults.callsLeft == 0 ? faults.callResult : Ready;
}

// The order decides which error wins: slot, mount, condition, then the planned fault. So a call
// planned to fail with IoError still answers NoCard if the card is gone. `index` must be valid;
// both callers test it first.
CardResult carryOut(u32 index, const Call& call, CardResult fault) {
    Slot& slot = slots[index];
    CardResult result = presence(index);
    if (result == Ready && call.needs != Needs::Card && !slot.mounted) result = NoCard;
    if (result == Ready && call.needs == Needs::Sound) result = condition(slot);
    if (result == Ready) result = fault != Ready ? fault : call.work(slot);
    logEvent(LogKind::Cards, "card %u %s: %s", index, call.name.data(), CardResultNames[u8(result)].data());
    return result;
}

// A call refused as Busy doesn't reach takeFault(), so it doesn't use up a planned failure.
CardResult now(u32 index, const Call& call) {
    if (index >= CardSlots) return NoCard;
    return slots[index].runningCall ? Busy : carryOut(index, call, takeFault(slots[index].faults, call.name));
}

// Only an absent card, a wrong device or Busy is answered directly. A card that isn't mounted or
// is broken shows up later, in the callback. The fault is taken now, so planned failures count
// calls in the order they start.
CardResult later(u32 index, Call call, CardCallback done) {
    if (presence(index) != Ready) return presence(index);
    Slot& slot = slots[index];
    const CardResult fault = slot.runningCall ? Busy : takeFault(slot.faults, call.name);
    if (fault == Busy) return Busy;
    slot.runningCall = ++callsStarted;
    postCompletion([index, fault, id = slot.runningCall, call = std::move(call), done = std::move(done)] {
        // An unmount makes this completion stale. If call 5 is dropped and call 6 starts, the
        // completion of 5 finds 6 here and leaves the slot alone.
        if (slots[index].runningCall != id) return;
        // Freed before the callback, so that the callback can start the next call on this slot.
        slots[index].runningCall = 0;
        done(carryOut(index, call, fault));
    });
    return Ready;
}

// Builds the key that find() compares. `file` starts zeroed and its name has one char more than
// CardMaxName, so a name of 40 chars is cut to 32 and still ends in a zero. An Async call keeps
// this copy, so the caller's name may go away.
CardStatus ownFile(const char* name) {
    CardStatus file;
    std::string_view(name).copy(file.name, CardMaxName);
    std::ranges::copy(DVDGetCurrentDiskID().gameCode, file.gameCode);
    std::ranges::copy(DVDGetCurrentDiskID().makerCode, file.makerCode);
    return file;
}

/// Null when the card has no file with this name and game.
const CardStatus* find(const Slot& slot, const CardStatus& wanted) {
    for (const CardStatus& file : slot.card.files)
        if (!std::strcmp(file.name, wanted.name) && !std::strcmp(file.gameCode, wanted.gameCode) &&
            !std::strcmp(file.makerCode, wanted.makerCode))
            return &file;
    return nullptr;
}

// A number is an index into card.files, or DraftNumber for the draft. The pointer holds only until
// that list or the draft changes.
const CardStatus* find(const Slot& slot, s32 number) {
    if (number == DraftNumber && slot.draft) return &slot.draft->status;
    return number >= 0 && number < std::ssize(slot.card.files) ? &slot.card.files[size_t(number)] : nullptr;
}

// The change has already happened when this runs, as it is the argument. The scan follows even
// after an error, so `broken` describes the folder as it is now.
CardResult changed(Slot& slot, CardResult result) {
    slot.broken = !slot.card.scan();
    return result;
}

Call mount() {
    return {"mount", Needs::Card, [](Slot& slot) {
                // Set before the tests, so a card that answers Broken stays mounted and format(),
                // which needs a mounted card, can repair it.
                slot.mounted = true;
                if (!slot.card.canBeRead()) return IoError;
                slot.broken = !slot.card.scan();
                return condition(slot);
            }};
}

// Reports the fault or the result of the last scan; it doesn't scan again.
Call check() { return {"check", Needs::Mounted, condition}; }

Call format() {
    return {"format", Needs::Mounted, [](Slot& slot) {
                slot.faults.card = Ready;
                slot.faults.full = false;
                return changed(slot, slot.card.format());
            }};
}

// `file` is kept by reference and filled when the work runs, so with the Async form it must live
// until the callback.
Call create(u32 index, const char* name, u32 size, CardFile& file) {
    return {"create", Needs::Sound, [index, size, &file, status = ownFile(name)](Slot& slot) mutable {
                // Zero needs its own test, because it is a multiple of every sector size. With
                // sectors of 8192 bytes, 24576 passes and 10000 is refused.
                if (!status.name[0] || size == 0 || size % slot.card.sectorSize != 0) return IoError;
                const CardStatus* old = find(slot, status);
                // A card with 127 files still accepts a name that it already has, since the new
                // file takes over that entry. Likewise, 8192 free bytes and an old file of 16384
                // allow a new one of 24576.
                const bool hasEntry = old || slot.card.files.size() < CardMaxFiles;
                if (!hasEntry || size > slot.freeBytes() + (old ? old->length : 0)) return NoSpace;
                status.length = size;
                // A slot has one draft: this replaces an earlier one. Its bytes start as zeros, so
                // parts that are never written are stored as zeros.
                slot.draft = {status, std::vector<u8>(size)};
                file = {index, DraftNumber, size};
                return Ready;
            }};
}

Call erase(const char* name) {
    return {"delete", Needs::Sound, [status = ownFile(name)](Slot& slot) {
                return find(slot, status) ? changed(slot, slot.card.remove(status)) : NoFile;
            }};
}

Call read(s32 number, std::span<u8> bytes) {
    return {"read", Needs::Sound, [=](Slot& slot) {
                const CardStatus* file = find(slot, number);
                // find() also knows the draft, but its bytes aren't in the folder yet, so it can't
                // be read.
                if (!file || number == DraftNumber) return NoFile;
                return slot.card.read(*file, bytes) ? Ready : IoError;
            }};
}

// Each write starts at byte 0 of the draft, so a second one overwrites the first. A shorter one
// leaves the rest as it was.
Call write(s32 number, std::span<const u8> bytes) {
    return {"write", Needs::Sound, [=](Slot& slot) {
                if (number != DraftNumber || !slot.draft) return NoFile;
                if (bytes.size() > slot.draft->bytes.size()) return NoSpace;
                std::ranges::copy(bytes, slot.draft->bytes.begin());
                return Ready;
            }};
}

Call setStatus(s32 number, const CardPictures& pictures) {
    return {"set-status", Needs::Sound, [=](Slot& slot) {
                if (number != DraftNumber || !slot.draft) return NoFile;
                // Takes the draft out of the slot before storing it. If store() fails, the draft
                // is gone and the caller must begin again with create.
                Draft draft = *std::exchange(slot.draft, std::nullopt);
                draft.status.pictures = pictures;
                return changed(slot, slot.card.store(draft.status, draft.bytes));
            }};
}

} // namespace

// The banner has a palette of its own, but all C8 frames share one behind the last frame. For
// iconAddress 64, a C8 banner and two C8 frames: 64 + 3072 + 512 + 2 * 1024 + 512 = 6208.
u32 CardPictures::dataOffset() const {
    constexpr u32 BannerPixels = 96 * 32, IconPixels = 32 * 32, PaletteSize = 512;
    if (iconAddress == Nowhere) return 0;
    // The number of a format is also the number of its bytes for each pixel.
    const u32 banner = bannerFormat & CardPicture::Mask;
    u32 offset = iconAddress + banner * BannerPixels + (banner == CardPicture::C8 ? PaletteSize : 0);
    bool hasPalette = false;
    // Ends when no higher frame has a format; a frame of None in between adds nothing.
    for (u32 formats = iconFormats; formats; formats >>= 2) {
        offset += (formats & CardPicture::Mask) * IconPixels;
        hasPalette |= (formats & CardPicture::Mask) == CardPicture::C8;
    }
    return offset + (hasPalette ? PaletteSize : 0);
}

void CARDInit() {
    for (u32 slot = 0; slot < CardSlots; ++slot) {
        // insertCard() keeps a running call, so the unmount must come first to drop it.
        CARDUnmount(slot);
        insertCard(slot, hostSettings().cards[slot]);
    }
}

bool CARDProbe(u32 slot) { return presence(slot) != NoCard; }

// With busyProbes at 2, two probes answer Busy, even for an empty slot, and the third tells what
// is there. CARDProbe() ignores this count.
CardResult CARDProbeEx(u32 slot) {
    if (slot >= CardSlots || slots[slot].faults.busyProbes == 0) return presence(slot);
    --slots[slot].faults.busyProbes;
    return Busy;
}

void CARDUnmount(u32 slot) {
    if (slot >= CardSlots) return;
    slots[slot].mounted = false;
    slots[slot].draft.reset();
    // This cancels a running call: its completion stays queued, but no longer finds its number.
    slots[slot].runningCall = 0;
}

CardResult CARDMount(u32 slot) { return now(slot, mount()); }
CardResult CARDMountAsync(u32 slot, CardCallback done) { return later(slot, mount(), std::move(done)); }
CardResult CARDCheck(u32 slot) { return now(slot, check()); }
CardResult CARDCheckAsync(u32 slot, CardCallback done) { return later(slot, check(), std::move(done)); }
CardResult CARDFormat(u32 slot) { return now(slot, format()); }
CardResult CARDFormatAsync(u32 slot, CardCallback done) { return later(slot, format(), std::move(done)); }

CardResult CARDGetSectorSize(u32 slot, u32& size) {
    // Capturing by reference is enough here, because now() runs the work before it returns. After
    // an error, `size` is unchanged.
    return now(slot, {"sector-size", Needs::Sound, [&](Slot& s) {
                          size = s.card.sectorSize;
                          return Ready;
                      }});
}

CardResult CARDFreeBlocks(u32 slot, u32& bytes, s32& files) {
    return now(slot, {"free-space", Needs::Sound, [&](Slot& s) {
                          bytes = s.freeBytes();
                          files = CardMaxFiles - s32(s.card.files.size());
                          return Ready;
                      }});
}

CardResult CARDOpen(u32 slot, const char* name, CardFile& file) {
    return now(slot, {"open", Needs::Sound, [&](Slot& s) {
                          const CardStatus* found = find(s, ownFile(name));
                          // The position in card.files becomes the file's number. A search by name
                          // doesn't look at the draft.
                          if (found) file = {slot, s32(found - s.card.files.data()), found->length};
                          return found ? Ready : NoFile;
                      }});
}

CardResult CARDGetStatus(u32 slot, s32 number, CardStatus& status) {
    return now(slot, {"get-status", Needs::Sound, [&](Slot& s) {
                          // DraftNumber gives the status of the draft. Other numbers have no gaps,
                          // so a loop from 0 can end at the first NoFile.
                          const CardStatus* found = find(s, number);
                          if (found) status = *found;
                          return found ? Ready : NoFile;
                      }});
}

CardResult CARDCreate(u32 slot, const char* name, u32 size, CardFile& file) {
    return now(slot, create(slot, name, size, file));
}
CardResult CARDCreateAsync(u32 slot, const char* name, u32 size, CardFile& file, CardCallback done) {
    return later(slot, create(slot, name, size, file), std::move(done));
}
CardResult CARDDelete(u32 slot, const char* name) { return now(slot, erase(name)); }
CardResult CARDDeleteAsync(u32 slot, const char* name, CardCallback done) {
    return later(slot, erase(name), std::move(done));
}
CardResult CARDRead(const CardFile& file, std::span<u8> bytes) { return now(file.slot, read(file.number, bytes)); }
CardResult CARDReadAsync(const CardFile& file, std::span<u8> bytes, CardCallback done) {
    return later(file.slot, read(file.number, bytes), std::move(done));
}
CardResult CARDWrite(const CardFile& file, std::span<const u8> bytes) {
    return now(file.slot, write(file.number, bytes));
}
CardResult CARDWriteAsync(const CardFile& file, std::span<const u8> bytes, CardCallback done) {
    return later(file.slot, write(file.number, bytes), std::move(done));
}
CardResult CARDSetStatus(const CardFile& file, const CardPictures& pictures) {
    return now(file.slot, setStatus(file.number, pictures));
}
CardResult CARDSetStatusAsync(const CardFile& file, const CardPictures& pictures, CardCallback done) {
    return later(file.slot, setStatus(file.number, pictures), std::move(done));
}

// An empty path is what presence() takes for an empty slot.
void pullCard(u32 slot) { insertCard(slot, {}); }

void insertCard(u32 slot, const std::filesystem::path& folder) {
    // A running call continues, so that it can report that its card is gone.
    const u32 runningCall = slots[slot].runningCall;
    // Also clears `mounted` and the draft. So a running call ends with NoCard even if another card
    // is now in the slot, except a mount, which then mounts that card.
    slots[slot] = {};
    slots[slot].card.path = folder;
    slots[slot].runningCall = runningCall;
}

// Unlike the CARD functions, the functions for tests don't check `slot`; it must be below
// CardSlots.
void setCardFault(u32 slot, CardResult fault) { slots[slot].faults.card = fault; }
void fillCard(u32 slot) { slots[slot].faults.full = true; }
void keepCardBusy(u32 slot, u32 probes) { slots[slot].faults.busyProbes = probes; }

// A slot holds one planned failure, so a new one replaces the last, and n = 0 cancels it.
void failCardCall(u32 slot, std::string_view call, u32 n, CardResult result) {
    Faults& faults = slots[slot].faults;
    faults.call = call;
    faults.callsLeft = n;
    faults.callResult = result;
}
