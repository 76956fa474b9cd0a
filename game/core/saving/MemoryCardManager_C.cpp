#include "MemoryCardManager_C.h"
#include "Language_Z.h"
#include "Log_Z.h"
#include "MissionDef_G.h"
#include "ProgressStream_G.h"
#include "Region_Z.h"
#include "ScriptManager_G.h"
#include <algorithm>

namespace {

constexpr const char* ProductNumber = "NIB-ATTIC-01";
constexpr const char* FilePrefix = "Save Game";
constexpr s32 EndMarkerAt = MemoryCardManager_C::PayloadSize - 5, ChecksumAt = EndMarkerAt + 1;
constexpr u8 EndMarker = 0x29;
/// Seconds for a card to settle in its slot.
constexpr f32 RescanDelay = 0.25f;

SaveGame_Z& Card() { return *gData.SavingMgr; }
DVXGameMgr_G& Progress() { return ScriptMgr().GetDVXGameMgr(); }

String_Z<32> FileNameOf(s32 slot) {
    String_Z<32> name;
    name.Sprintf("%s %d", FilePrefix, slot + 1);
    return name;
}

bool MakeZeroed(DynArray_Z<u8>& payload) {
    if (!payload.SetSize(MemoryCardManager_C::PayloadSize)) return false;
    std::ranges::fill(payload, u8(0));
    return true;
}

u32 ChecksumOf(std::span<const u8> payload) { return Name_Z::GetID(payload.data(), ChecksumAt, 0); }

void Seal(std::span<u8> payload) {
    payload[EndMarkerAt] = EndMarker;
    u32 checksum = ChecksumOf(payload);
    ProgressStream_G(payload.subspan(ChecksumAt)).Fields(checksum);
}

bool IsChecksumRight(std::span<const u8> payload) {
    u32 stored = 0;
    ProgressStream_G(payload.subspan(ChecksumAt), ProgressStream_G::Mode::Read).Fields(stored);
    return stored == ChecksumOf(payload);
}

bool IsUnreadable(SaveResult status) {
    using enum SaveResult;
    return status == NoCard || status == Broken || status == WrongDevice || status == IoError;
}

} // namespace

void MemoryCardManager_C::Init() {
    Manipulator_Z::Init();
    Card().SetPortAndSlot(0, 0);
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
    if (cardStatus == SaveResult::NoCard) directoryValid = false;

    if (!IsBusy()) return;
    SaveState state = SaveState::Running;
    SaveResult result = SaveResult::Ok;
    Card().CardSync(state, result);
    if (state != SaveState::Running) OperationEnded(result);
}

void MemoryCardManager_C::OperationEnded(SaveResult result) {
    if (std::exchange(running, Operation::None) == Operation::Load) {
        loadEnded = result;
        if (result == SaveResult::Ok)
            loadCorrupt = !IsChecksumRight(payload) || !Progress().LoadDataFromBuffer(payload, false, true);
    }
    if (result != SaveResult::Ok) LogNote("Memory card: the operation ended with %d", s32(result));
    payload.Flush();
}

// ---- What is on the card

void MemoryCardManager_C::InitInfoDirectory() { std::ranges::fill(slots, SaveSlot_G()); }

SaveResult MemoryCardManager_C::CreateSaveDirectory() {
    directoryValid = false;
    return SaveResult::Ok;
}

SaveResult MemoryCardManager_C::GetInfoDirectory() {
    InitLanguageMC();
    if (directoryValid || IsBusy()) return scanResult;

    InitInfoDirectory();
    if (cardStatus == SaveResult::NoCard) {
        rescanDelay = RescanDelay;
        scanResult = cardStatus;
    }
    if (rescanDelay > 0) return scanResult;

    scanResult = cardStatus = Card().GetDirectory(directory);
    directoryValid = true;
    if (IsUnreadable(cardStatus)) return scanResult;

    for (s32 slot = 0; slot < NbSlots; ++slot) {
        const String_Z<32> name = FileNameOf(slot);
        const auto isIt = [&](const FileInfo_Z& file) { return std::strstr(file.name.Get(), name.Get()) != nullptr; };
        const FileInfo_Z* file = std::ranges::find_if(directory, isIt);
        if (file != std::end(directory)) ReadSlot(slots[slot], *file);
    }
    return scanResult;
}

void MemoryCardManager_C::ReadSlot(SaveSlot_G& slot, const FileInfo_Z& file) {
    slot.free = false;
    slot.fileName = file.name;
    slot.sizeRight = file.size == Card().GetActualFileSize(PayloadSize);
    slot.size = slot.sizeRight ? PayloadSize : file.size;
    slot.corrupt = !slot.sizeRight;
    if (slot.corrupt) return;

    Payload bytes;
    const SaveResult result = MakeZeroed(bytes) ? Card().LoadFile(file.name, bytes) : SaveResult::NoSpace;
    if (result != SaveResult::Ok) {
        slot.blank = false;
        slot.corrupt = result == SaveResult::WrongSize;
        return;
    }
    slot.size = 0;
    slot.blank = std::all_of(bytes.begin(), bytes.begin() + EndMarkerAt, [](u8 byte) { return byte == 0; });
    slot.valid = slot.blank || (bytes[EndMarkerAt] == EndMarker && IsChecksumRight(bytes) &&
                                Progress().LoadInfoFromBuffer(bytes, slot.info));
    slot.corrupt = !slot.valid;
}

// ---- Operations

/// An empty payload, if an operation on that slot can start.
SaveResult MemoryCardManager_C::Prepare(s32 slot) {
    if (IsBusy()) return SaveResult::IoError;
    if (slot < 0 || slot >= NbSlots) return SaveResult::NoFile;
    return MakeZeroed(payload) ? SaveResult::Ok : SaveResult::NoSpace;
}

SaveResult MemoryCardManager_C::Fill(SaveKind kind) {
    const bool isBlank = kind < SaveKind::Whole || kind >= SaveKind::Blank;
    return isBlank || Progress().SaveDataToBuffer(payload, kind) > 0 ? SaveResult::Ok : SaveResult::CantCreate;
}

SaveResult MemoryCardManager_C::WritePayload(s32 slot) {
    Seal(payload);
    String_Z<32> comment;
    comment.Sprintf("%d - %s", slot + 1, MissionDef_G::DisplayName(Progress().GetProfile().name));
    Card().SetFileComment(comment);
    return Card().SaveFileA(FileNameOf(slot), payload);
}

bool MemoryCardManager_C::WriteStarted(SaveResult result) {
    directoryValid = false;
    if (result != SaveResult::Ok) {
        writeRefused = result;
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
        result = Progress().CreateNewProfileBuffer(payload) > 0 ? WritePayload(slot) : SaveResult::CantCreate;
    return WriteStarted(result);
}

bool MemoryCardManager_C::DeleteGame(s32 slot) {
    const SaveResult result = Prepare(slot);
    return WriteStarted(result == SaveResult::Ok ? Card().DelFile(slots[slot].fileName) : result);
}

bool MemoryCardManager_C::FormatMC(bool async) {
    if (IsBusy()) return WriteStarted(SaveResult::IoError);
    return WriteStarted(async ? Card().FormatCardA() : Card().FormatCard());
}

void MemoryCardManager_C::GetSaveSync(SaveState& state, SaveResult& result) {
    if (!writeRefused) return Card().CardSync(state, result);
    state = SaveState::Done;
    result = *writeRefused;
}

bool MemoryCardManager_C::FakeSave(SaveKind kind) {
    if (IsBusy()) return false;
    const bool filled = MakeZeroed(payload) && Fill(kind) == SaveResult::Ok;
    if (filled) Seal(payload);
    payload.Flush();
    return filled;
}

bool MemoryCardManager_C::LoadGame(s32 slot) {
    SaveResult result = Prepare(slot);
    if (result == SaveResult::Ok) result = Card().LoadFileA(FileNameOf(slot), payload);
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
    result = *std::exchange(loadEnded, std::nullopt);
}
