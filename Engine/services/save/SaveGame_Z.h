/// Keeps files of the game from one run to the next. This class has nowhere to keep them; the console's own
/// (GCMcManager_Z) derives from it.
///
/// - An operation whose name ends in A goes on over the next frames, one at a time; CardSync tells how it has ended.
///   Its data stays the caller's, and must stay where it is until then.
/// - Whatever happens to a save, the file is afterwards the old one or the new one, whole.
#pragma once

#include "Memory_Z.h"
#include "String_Z.h"
#include <span>

enum class SaveResult : s32 {
    Unsupported = -1,
    Ok = 0,
    NoCard = 1,
    Broken = 3, ///< a format repairs it
    NoFile = 6, ///< also a write or a read that failed
    CantCreate = 7,
    CantRead = 8,
    NoSpace = 14, ///< on the card
    NoPictures = 15,
    CantFormat = 16,
    WrongSize = 20,
    WrongDevice = 22,
    IoError = 23,
    NoMemory = 24, ///< for a buffer
};

enum class SaveState : s32 { Idle = 0, Running = 1, Done = 2 };

enum class MCCOUNTRY : s32 { Japan = 0, Europe = 1, America = 2 };

struct SaveDate_Z {
    u8 second = 0, minute = 0, hour = 0, day = 0, month = 0;
    u16 year = 0;
};

struct FileInfo_Z {
    String_Z<33> name;
    SaveDate_Z date{.day = 1, .month = 1}; ///< cards keep none
    s32 size = 0;
};

class SaveGame_Z : public HeapObject_Z {
public:
    virtual ~SaveGame_Z() = default;
    virtual bool Init() { return true; }
    /// Waits until a save or a deletion in progress has ended.
    virtual void Shut() {}
    virtual bool IsBusy() const { return false; }
    virtual void Update(f32 dt) {}

    // ---- What the console's card screen shows of a file
    virtual void SetGameName(const char* name) {}
    virtual void SetCountry(MCCOUNTRY country) {}
    virtual void SetProductNumber(const char* number) {}
    /// The first line, at most 32 characters.
    virtual void SetTitleName(const char* name) {}
    /// The second.
    virtual void SetFileComment(const char* comment) {}

    // ---- Files. A load that fails leaves the data as it was.
    virtual SaveResult SaveFile(const char* name, std::span<const u8> data) { return SaveResult::Ok; }
    virtual SaveResult SaveFileA(const char* name, std::span<const u8> data) { return SaveResult::Ok; }
    virtual SaveResult LoadFile(const char* name, std::span<u8> data) { return SaveResult::Ok; }
    virtual SaveResult LoadFileA(const char* name, std::span<u8> data) { return SaveResult::Ok; }
    virtual SaveResult DelFile(const char* name) { return SaveResult::Ok; }
    virtual SaveResult DelFileA(const char* name) { return SaveResult::Ok; }
    /// A caller that passes back the state that it read sees Done twice, then Idle.
    virtual void CardSync(SaveState& state, SaveResult& result) { state = SaveState::Done, result = SaveResult::Ok; }

    virtual SaveResult QueryFile(const char* name) { return SaveResult::Ok; }
    /// The first files of this game; the entries that are left over have no name.
    virtual SaveResult GetDirectory(std::span<FileInfo_Z> entries) { return SaveResult::Ok; }

    // ---- The room that so many bytes of data take as a file
    /// On the card in the slot; -1 when it can't be asked.
    virtual s32 CalculateSpaceNeededForOneFile(s32 length) { return length; }
    s32 GetActualFileSize(s32 length) { return CalculateSpaceNeededForOneFile(length); }

    // ---- The card
    virtual SaveResult SetPortAndSlot(s32 slot) { return SaveResult::Ok; }
    /// As it was last seen; the card isn't touched.
    virtual SaveResult GetCardStatus() const { return SaveResult::Ok; }
    /// In kilobytes.
    virtual s32 GetCardFreeSpace() { return 102'400; }
    virtual SaveResult FormatCard() { return SaveResult::Ok; }
    virtual SaveResult FormatCardA() { return SaveResult::Ok; }
    /// Only tells whether the card needs a format.
    virtual SaveResult UnFormatCard() { return SaveResult::Ok; }
    /// Leaves the game for the console's own menu, where cards are tidied.
    virtual void ResetManageMC() {}
};
