/*
 * Lists, checks, writes, loads and deletes save files on a memory card. GetInfoDirectory or
 * ReadCard fills the slots, which the queries and operations then rely on. A save is built in the
 * shared payload by Prepare and Fill, sealed and sent by WritePayload, and its start or refusal is
 * recorded by WriteStarted. Update has to keep running, because it polls the card and calls
 * OperationEnded, which hands an intact load to the profile and frees the payload. Callers learn
 * the outcome from GetSaveSync or GetLoadSync.
 */
#include "MemoryCardManager_C.h"
#include "DVXGameMgr_G.h"
#include "Language_Z.h"
#include "Log_Z.h"
#include "MissionDef_G.h"
#include "ProgressStream_G.h"
#include "Region_Z.h"
#include "ScriptManager_G.h"
#include <algorithm>
#include <ranges>

MemoryCardManager_C& MemoryCard() { return ScriptMgr().GetMemoryCardMgr(); }

namespace {

constexpr const char* ProductNumber = "NIB-ATTIC-01";
constexpr const char* FilePrefix = "Save Game";
// Of the 67,584 bytes, 0 to 67,578 hold progress, 67,579 holds the marker, and the last four hold
// the checksum.
constexpr s32 EndMarkerAt = MemoryCardManager_C::PayloadSize - 5, ChecksumAt = EndMarkerAt + 1;
constexpr u8 EndMarker = 0x29;
/// Seconds for a card to settle in its slot.
constexpr f32 RescanDelay = 0.25f;

SaveGame_Z& Card() { return *gData.SavingMgr; }

// Slots count from 0 but names from 1, so slot 0 gives "Save Game 1". ReadCard finds files by this
// text, so another format would hide existing saves.
String_Z<32> FileNameOf(s32 slot) {
    String_Z<32> name;
    name.Sprintf("%s %d", FilePrefix, slot + 1);
    return name;
}

// The zeros matter: unused bytes count towards the checksum, and progress that is all zeros marks
// a blank save.
bool MakeZeroed(DynArray_Z<u8>& payload) {
    if (!payload.SetSize(MemoryCardManager_C::PayloadSize)) return false;
    std::ranges::fill(payload, u8(0));
    return true;
}

/// Everything before the end marker.
std::span<u8> ProgressOf(std::span<u8> payload) { return payload.first(EndMarkerAt); }

u32 ChecksumOf(std::span<const u8> payload) { return Name_Z::GetID(payload.data(), ChecksumAt, 0); }

void Seal(std::span<u8> payload) {
    payload[EndMarkerAt] = EndMarker;
    // The checksum covers the end marker, so the marker has to be in place first.
    u32 checksum = ChecksumOf(payload);
    ProgressStream_G(payload.subspan(ChecksumAt)).Fields(checksum);
}

bool IsChecksumRight(std::span<const u8> payload) {
    u32 stored = 0;
    ProgressStream_G(payload.subspan(ChecksumAt), ProgressStream_G::Mode::Read).Fields(stored);
    return stored == ChecksumOf(payload);
}

/// How badly a file suits this game. A slot shows the file with the lowest rank.
s32 RankOf(const SaveSlot_G& slot) {
    constexpr s32 Last = 0x7FFFFFFF;
    // Differences weigh more than coverage: 3 differences give 6 if the file is covered and 7 if
    // not, while 4 give at least 8.
    if (slot.HoldsGame()) return 2 * slot.info.match.differences + !slot.info.match.isCovered;
    // Files without a game rank behind those with one: blank, then damaged or unreadable, then
    // foreign. A free slot has the highest rank of all, so any matching file replaces it.
    return Last - (slot.valid ? 3 : slot.free ? 0 : slot.foreign ? 1 : 2);
}

bool IsUnreadable(SaveResult status) {
    using enum SaveResult;
    return status == NoCard || status == Broken || status == WrongDevice || status == IoError;
}

} // namespace

void MemoryCardManager_C::Init() {
    Manipulator_Z::Init();
    Card().SetPortAndSlot(0);
}

void MemoryCardManager_C::InitLanguageMC() {
    constexpr s32 AmericanTitle = 1, EuropeanTitle = 2, AmericanName = 3, EuropeanName = 4;
    const bool europe = IsPalRegion();
    Card().SetGameName(TT(europe ? EuropeanName : AmericanName));
    Card().SetCountry(europe ? MCCOUNTRY::Europe : MCCOUNTRY::America);
    Card().SetProductNumber(ProductNumber);
    Card().SetTitleName(TT(europe ? EuropeanTitle : AmericanTitle));
}

void MemoryCardManager_C::Update(f32 dt) {
    rescanDelay -= dt;
    cardStatus = Card().GetCardStatus();
    // The next card may hold other files, so the slots have to be read again.
    if (cardStatus == SaveResult::NoCard) directoryValid = false;

    if (!IsBusy()) return;
    SaveState state = SaveState::Running;
    SaveResult result = SaveResult::Ok;
    Card().CardSync(state, result);
    if (state != SaveState::Running) OperationEnded(result);
}

void MemoryCardManager_C::OperationEnded(SaveResult result) {
    // A write's result isn't kept here, since GetSaveSync asks the card for it. A load's result is
    // kept for GetLoadSync.
    if (std::exchange(running, Operation::None) == Operation::Load) {
        loadEnded = result;
        if (result == SaveResult::Ok)
            loadCorrupt = !IsChecksumRight(payload) || !Profile().LoadDataFromBuffer(payload, false, true);
    }
    if (result != SaveResult::Ok) LogNote("Memory card: the operation ended with %d", s32(result));
    // The buffer can go only now: the card used it until the operation ended, and the check above
    // reads it.
    payload.Flush();
}

// ---- What is on the card

void MemoryCardManager_C::InitInfoDirectory() { std::ranges::fill(slots, SaveSlot_G()); }

SaveResult MemoryCardManager_C::CreateSaveDirectory() {
    directoryValid = false;
    return SaveResult::Ok;
}

SaveResult MemoryCardManager_C::GetInfoDirectory() {
    // This comes before the early return, so the card's texts follow a change of language even
    // when the slots aren't read again.
    InitLanguageMC();
    if (directoryValid || IsBusy()) return scanResult;

    InitInfoDirectory();
    if (cardStatus == SaveResult::NoCard) {
        // Each call without a card restarts the delay, so it runs from about the moment a card
        // appears. With updates of 0.1 seconds, the third one brings 0.25 below zero and allows
        // reading.
        rescanDelay = RescanDelay;
        scanResult = cardStatus;
    }
    return rescanDelay > 0 ? scanResult : ReadCard();
}

SaveResult MemoryCardManager_C::ReadCard() {
    if (IsBusy()) return scanResult;
    InitInfoDirectory();
    scanResult = cardStatus = Card().GetDirectory(directory);
    // This is set even if the card was unreadable, so GetInfoDirectory repeats the stored result
    // until something clears the flag.
    directoryValid = true;
    if (IsUnreadable(cardStatus)) return scanResult;

    for (s32 slot = 0; slot < NbSlots; ++slot) {
        const String_Z<32> name = FileNameOf(slot);
        for (const FileInfo_Z& file : directory) {
            // A search for part of the name also finds the numbered copies from GetFileToWrite,
            // such as "Save Game 1 (2)".
            if (!std::strstr(file.name.Get(), name.Get())) continue;
            const SaveSlot_G read = ReadFile(file);
            // On equal ranks the file listed first stays.
            if (RankOf(read) < RankOf(slots[slot])) slots[slot] = read;
        }
    }
    return scanResult;
}

SaveSlot_G MemoryCardManager_C::ReadFile(const FileInfo_Z& file) {
    SaveSlot_G slot{.free = false};
    slot.fileName = file.name;
    slot.changed = file.changed;
    // The card's file size can differ from the payload's, so the expected size comes from the card
    // object.
    slot.sizeRight = file.size == Card().GetActualFileSize(PayloadSize);
    slot.size = slot.sizeRight ? PayloadSize : file.size;
    slot.corrupt = !slot.sizeRight;
    if (slot.sizeRight) ReadPayload(slot);
    if (slot.corrupt) LogLine("The save \"%s\" is damaged", file.name.Get());
    if (slot.foreign) LogNote("The save \"%s\" is of another disc, or of an older one", file.name.Get());
    return slot;
}

void MemoryCardManager_C::ReadPayload(SaveSlot_G& slot) {
    Payload bytes;
    const SaveResult result = MakeZeroed(bytes) ? Card().LoadFile(slot.fileName, bytes) : SaveResult::NoMemory;
    if (result != SaveResult::Ok) {
        // A failed read leaves valid false. Only a wrong size counts as damage; after other errors
        // the slot is neither corrupt nor foreign.
        slot.blank = false;
        slot.corrupt = result == SaveResult::WrongSize;
        return;
    }
    slot.size = 0;
    // The marker and checksum are left out, because Seal also adds them to a blank save.
    slot.blank = std::all_of(bytes.begin(), bytes.begin() + EndMarkerAt, [](u8 byte) { return byte == 0; });
    slot.corrupt = !slot.blank && (bytes[EndMarkerAt] != EndMarker || !IsChecksumRight(bytes));
    // The order of the tests matters: info is read only from bytes that have passed the marker and
    // checksum tests.
    slot.foreign = !slot.blank && !slot.corrupt && !Profile().LoadInfoFromBuffer(bytes, slot.info);
    slot.valid = !slot.corrupt && !slot.foreign;
}

// Reads the whole file at each call. If there is no game or the read fails, the profile compares
// itself with an empty buffer.
SaveBalance_G MemoryCardManager_C::Compare(s32 slot) const {
    Payload bytes;
    if (!slots[slot].HoldsGame() || !MakeZeroed(bytes) ||
        Card().LoadFile(slots[slot].fileName, bytes) != SaveResult::Ok)
        bytes.Flush();
    return Profile().Compare(bytes);
}

static constexpr auto AllSlots = std::views::iota(0, MemoryCardManager_C::NbSlots);

bool MemoryCardManager_C::HoldsAll() {
    GetInfoDirectory();
    return std::ranges::any_of(AllSlots, [&](s32 slot) { return Compare(slot).isComplete; });
}

// Uses the slots as last read, unlike HoldsAll, which refreshes them first.
bool MemoryCardManager_C::HoldsAnothersGame() const {
    return std::ranges::any_of(AllSlots, [&](s32 slot) { return IsAnothersGame(slot); });
}

s32 MemoryCardManager_C::FindOwnGame() const {
    for (s32 slot = NbSlots - 1; slot >= 0; --slot)
        if (slots[slot].HoldsGame() && !IsAnothersGame(slot)) return slot;
    return -1;
}

// ---- Operations

/// Makes an empty payload, if an operation on that slot can start.
SaveResult MemoryCardManager_C::Prepare(s32 slot) {
    // This test comes first because a running operation still needs the payload, which MakeZeroed
    // would overwrite.
    if (IsBusy()) return SaveResult::IoError;
    if (slot < 0 || slot >= NbSlots) return SaveResult::NoFile;
    return MakeZeroed(payload) ? SaveResult::Ok : SaveResult::NoMemory;
}

SaveResult MemoryCardManager_C::Fill(SaveKind kind) {
    // Blank kinds write nothing and leave the zeros from Prepare, which ReadPayload later
    // recognizes as blank.
    const bool isBlank = kind < SaveKind::Whole || kind >= SaveKind::Blank;
    if (isBlank || Profile().SaveDataToBuffer(ProgressOf(payload), kind) > 0) return SaveResult::Ok;
    // Nothing was written. A whole save fails when it is too large, or when there isn't enough memory. A part of a save
    // fails when there is no earlier whole save or load that it could update.
    return kind == SaveKind::Whole ? SaveResult::NoMemory : SaveResult::CantCreate;
}

String_Z<33> MemoryCardManager_C::GetFileToWrite(s32 slot) const {
    const SaveSlot_G& shown = slots[slot];
    const bool isCovered = shown.HoldsGame() && shown.info.match.isCovered;
    if ((shown.valid && shown.blank) || shown.IsOwnGame() || (isCovered && Compare(slot).isOutgrown))
        return shown.fileName;

    String_Z<33> name(FileNameOf(slot));
    const auto isTaken = [&](const FileInfo_Z& file) { return file.name.StrCmp(name) == 0; };
    // The lambda refers to name, so each round tests the newest one: "Save Game 1", then "Save
    // Game 1 (2)", then "Save Game 1 (3)".
    for (s32 n = 2; std::ranges::any_of(directory, isTaken); ++n) name.Sprintf("%s (%d)", FileNameOf(slot).Get(), n);
    return name;
}

SaveResult MemoryCardManager_C::WritePayload(s32 slot) {
    // This has to be noted before ReadCard replaces the slots. ReadCard loads files into buffers
    // of its own, so the filled payload survives it.
    const bool wasFree = !slots[slot].HoldsGame();
    if (IsUnreadable(ReadCard())) return scanResult;
    // The card may have been unreadable when the menu showed this slot as free. Nobody has agreed to replace the game.
    if (wasFree && IsAnothersGame(slot)) return SaveResult::IoError;
    Seal(payload);
    String_Z<32> comment;
    comment.Sprintf("%d - %s", slot + 1, MissionDef_G::DisplayName(Profile().GetProfile().name));
    Card().SetFileComment(comment);
    return Card().SaveFileA(GetFileToWrite(slot), payload);
}

bool MemoryCardManager_C::WriteStarted(SaveResult result) {
    directoryValid = false;
    if (result != SaveResult::Ok) {
        writeRefused = result;
        // A refusal may come while another operation runs. Its payload then has to stay.
        if (!IsBusy()) payload.Flush();
        return false;
    }
    writeRefused.reset();
    running = Operation::Write;
    return true;
}

bool MemoryCardManager_C::SaveGame(s32 slot, SaveKind kind) {
    SaveResult result = Prepare(slot);
    if (result == SaveResult::Ok) result = Fill(kind);
    if (result == SaveResult::Ok) result = WritePayload(slot);
    return WriteStarted(result);
}

bool MemoryCardManager_C::CreateGame(s32 slot) {
    SaveResult result = Prepare(slot);
    if (result == SaveResult::Ok)
        result = Profile().CreateNewProfileBuffer(ProgressOf(payload)) > 0 ? WritePayload(slot) : SaveResult::NoMemory;
    return WriteStarted(result);
}

bool MemoryCardManager_C::DeleteGame(s32 slot) {
    SaveResult result = Prepare(slot);
    // The slot may be used as an index here only because Prepare has checked its range.
    if (result == SaveResult::Ok && slots[slot].foreign) result = SaveResult::NoFile;
    return WriteStarted(result == SaveResult::Ok ? Card().DelFile(slots[slot].fileName) : result);
}

bool MemoryCardManager_C::FormatMC(bool async) {
    if (IsBusy()) return WriteStarted(SaveResult::IoError);
    return WriteStarted(async ? Card().FormatCardA() : Card().FormatCard());
}

void MemoryCardManager_C::ResetManageMC() { Card().ResetManageMC(); }

void MemoryCardManager_C::GetSaveSync(SaveState& state, SaveResult& result) {
    // A refused write didn't reach the card, so its stored reason is answered instead, at each
    // call until a write starts.
    if (!writeRefused) return Card().CardSync(state, result);
    state = SaveState::Done;
    result = *writeRefused;
}

// Takes the same steps as a real save up to the seal, then drops the bytes. It sets neither
// running nor writeRefused.
bool MemoryCardManager_C::FakeSave(SaveKind kind) {
    if (IsBusy()) return false;
    const bool filled = MakeZeroed(payload) && Fill(kind) == SaveResult::Ok;
    if (filled) Seal(payload);
    payload.Flush();
    return filled;
}

bool MemoryCardManager_C::LoadGame(s32 slot) {
    SaveResult result = Prepare(slot);
    if (result == SaveResult::Ok) {
        // A write or a removed card makes the slots outdated, and the file name below comes from
        // them.
        if (!directoryValid) ReadCard();
        result = Card().LoadFileA(slots[slot].fileName, payload);
    }
    if (result != SaveResult::Ok) {
        loadEnded = result;
        if (!IsBusy()) payload.Flush();
        return false;
    }
    loadEnded.reset();
    running = Operation::Load;
    return true;
}

void MemoryCardManager_C::GetLoadSync(SaveState& state, SaveResult& result) {
    state = running == Operation::Load ? SaveState::Running : SaveState::Idle;
    if (!loadEnded) return;
    state = SaveState::Done;
    // Taking the value out makes the next call answer Idle. Until a load has ended, result is left
    // untouched.
    result = *std::exchange(loadEnded, std::nullopt);
}
