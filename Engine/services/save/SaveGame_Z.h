/// The game's saved files. The console's subclass (GCMcManager_Z) keeps them on a memory card; this base class stores
/// nothing.
///
/// - An operation whose name ends in A runs over the next frames. Only one can run at a time; CardSync tells how it has
///   ended. Until then, the caller must keep the data where it is.
/// - When a save is interrupted, the file is still either the whole old one or the whole new one.
#pragma once

#include "Memory_Z.h"
#include "String_Z.h"
#include <span>

enum class SaveResult : s32 {
    Unsupported = -1,
    Ok = 0,
    NoCard = 1,
    Broken = 3, ///< formatting repairs the card
    NoFile = 6, ///< can also mean that a write or a read failed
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
    SaveDate_Z date{.day = 1, .month = 1}; ///< the same for all files
    s64 changed = 0;                       ///< when the file was last written; a later time is a higher number
    s32 size = 0;
};

class SaveGame_Z : public HeapObject_Z {
public:
    virtual ~SaveGame_Z() = default;
    virtual bool Init() { return true; }
    /// Waits until the operation in progress has ended. A load is cancelled instead, and fails.
    virtual void Shut() {}
    virtual bool IsBusy() const { return false; }
    virtual void Update(f32 dt) {}

    // ---- What the console's card screen shows about a file
    virtual void SetGameName(const char* name) {}
    virtual void SetCountry(MCCOUNTRY country) {}
    virtual void SetProductNumber(const char* number) {}
    /// The first of the two lines of text that the card screen shows for a file; at most 32 characters.
    virtual void SetTitleName(const char* name) {}
    /// The second of these lines.
    virtual void SetFileComment(const char* comment) {}

    // ---- Files. A load that fails leaves the data as it was.
    virtual SaveResult SaveFile(const char* name, std::span<const u8> data) { return SaveResult::Ok; }
    virtual SaveResult SaveFileA(const char* name, std::span<const u8> data) { return SaveResult::Ok; }
    virtual SaveResult LoadFile(const char* name, std::span<u8> data) { return SaveResult::Ok; }
    virtual SaveResult LoadFileA(const char* name, std::span<u8> data) { return SaveResult::Ok; }
    virtual SaveResult DelFile(const char* name) { return SaveResult::Ok; }
    virtual SaveResult DelFileA(const char* name) { return SaveResult::Ok; }
    /// Tells whether the last operation is still running, and its result once it has ended. Pass the same variable as
    /// `state` in each call: it becomes Running, then Done and, if you go on asking, Idle.
    virtual void CardSync(SaveState& state, SaveResult& result) { state = SaveState::Done, result = SaveResult::Ok; }

    virtual SaveResult QueryFile(const char* name) { return SaveResult::Ok; }
    /// Lists the files of this game, as many as there is room for. Unused entries have no name.
    virtual SaveResult GetDirectory(std::span<FileInfo_Z> entries) { return SaveResult::Ok; }

    // ---- The size of a file on the card
    /// How many bytes a file with `length` bytes of data takes on the card in the slot; -1 when the card can't be read.
    virtual s32 CalculateSpaceNeededForOneFile(s32 length) { return length; }
    s32 GetActualFileSize(s32 length) { return CalculateSpaceNeededForOneFile(length); }

    // ---- The card
    virtual SaveResult SetPortAndSlot(s32 slot) { return SaveResult::Ok; }
    /// The last known status; doesn't access the card.
    virtual SaveResult GetCardStatus() const { return SaveResult::Ok; }
    /// In kilobytes.
    virtual s32 GetCardFreeSpace() { return 102'400; }
    virtual SaveResult FormatCard() { return SaveResult::Ok; }
    virtual SaveResult FormatCardA() { return SaveResult::Ok; }
    /// Only tells whether the card needs formatting.
    virtual SaveResult UnFormatCard() { return SaveResult::Ok; }
    /// Meant to open the console's own menu, in which the player can manage cards. On a PC, it only restarts the
    /// program.
    virtual void ResetManageMC() {}
};
