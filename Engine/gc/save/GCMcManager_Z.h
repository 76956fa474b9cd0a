/// Keeps the game's files on the console's memory card.
///
/// The card is mounted only while an operation runs. An asynchronous operation is a chain of card calls: each starts
/// when the one before has ended, and every chain ends in Finish. While one runs, all other operations on the card
/// fail.
#pragma once

#include "CardImage_Z.h"
#include "DynArray_Z.h"
#include "SaveGame_Z.h"
#include "StreamManager_Z.h"

/// Reads a whole file of the disc in the background.
class McFiles_Z : public BaseStream_Z {
public:
    ~McFiles_Z() override;
    void Opened(s32 error, s32 size) override;
    void Readed(s32 error, s32 size, s32 value) override;

    DynArray_Z<u8> bytes;
    bool loaded = false;
};

class GCMcManager_Z : public SaveGame_Z {
public:
    ~GCMcManager_Z() override;
    bool Init() override;
    void Shut() override;
    bool IsBusy() const override { return state == SaveState::Running && kind != Kind::Load; }
    void Update(f32 dt) override;

    void SetGameName(const char* name) override;
    void SetTitleName(const char* name) override;
    void SetFileComment(const char* text) override { fileComment.StrCpy(text); }

    SaveResult SaveFile(const char* name, std::span<const u8> data) override;
    SaveResult SaveFileA(const char* name, std::span<const u8> data) override;
    SaveResult LoadFile(const char* name, std::span<u8> data) override;
    SaveResult LoadFileA(const char* name, std::span<u8> data) override;
    SaveResult DelFile(const char* name) override;
    SaveResult DelFileA(const char* name) override;
    void CardSync(SaveState& seen, SaveResult& outcome) override;
    SaveResult QueryFile(const char* name) override;
    SaveResult GetDirectory(std::span<FileInfo_Z> entries) override;

    s32 CalculateSpaceNeededForOneFile(s32 length) override;

    SaveResult SetPortAndSlot(s32 slot) override;
    SaveResult GetCardStatus() const override;
    s32 GetCardFreeSpace() override;
    SaveResult FormatCard() override;
    SaveResult FormatCardA() override;
    SaveResult UnFormatCard() override;
    void ResetManageMC() override;

private:
    enum class Kind : u8 { Save, Load, Format, Delete };
    enum class Presence : u8 { NoCard, Card, WrongDevice, IoError };
    struct SlotStatus {
        Presence presence = Presence::NoCard;
        bool usable = false;
    };
    class Mounted;
    using Step = void (GCMcManager_Z::*)();

    SlotStatus& Slot() { return slots[channel]; }
    SaveResult Translate(CardResult answer);
    CardResult Probe();
    SaveResult Mount();
    bool ReadCardInfo();
    SaveResult ComposeFile(const CardComment_Z& lines, std::span<const u8> data);
    SaveResult OpenToLoad(const char* name, size_t length);
    void TakeData(std::span<u8> data) const;

    // ---- The chains
    bool Begin(Kind what);
    SaveResult BeginWithMount(Kind what, const char* name);
    CardCallback Then(Step step);
    void Started(CardResult answer, SaveResult ifBusy = SaveResult::IoError);
    void Check();
    void Checked();
    void Write();
    void SetStatus();
    void Loaded();
    void Succeeded() { Finish(SaveResult::Ok); }
    SaveResult Finish(SaveResult outcome);

    McFiles_Z iconFile, bannerFile;
    bool picturesAwaited = true;
    CardImage_Z image;
    String_Z<33> titleName;
    String_Z<32> fileComment;
    CardComment_Z comment = MakeCardComment("Mirtu Studio.", "");

    u32 channel = 0;
    SlotStatus slots[CardSlots];
    u32 sectorSize = 0, freeBytes = 0; ///< as last read from the card
    s32 freeFiles = 0;

    SaveState state = SaveState::Idle;
    SaveResult result = SaveResult::Ok;
    s32 donePolls = 0;
    Kind kind = Kind::Save;
    String_Z<33> fileName;
    CardFile file;
    DynArray_Z<u8> transfer; ///< the whole file
    u32 dataOffset = 0;      ///< where the data begins in a file being loaded
    std::span<const u8> toSave;
    std::span<u8> toLoad;
};
