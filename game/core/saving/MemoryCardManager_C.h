/// The four saves on the memory card. One operation runs at a time; whoever starts it polls its end and tells the
/// player. Progress is only ever replaced by a save that is whole and was made with this game's levels.
///
/// Several discs may share a card, and a disc changes while it is made. So a slot can have several files, of which it
/// shows the one that goes best with this game. A save takes the place of a file only when nothing in it is lost: it
/// names the same levels and missions, or fewer, and the player has gone on from it. Any other stays, and the save
/// gets a file beside it.
#pragma once

#include "DVXGameMgr_G.h"
#include "Manipulator_Z.h"
#include <optional>

struct SaveSlot_G {
    /// Whether a player can go on from it.
    bool HoldsGame() const { return valid && !blank; }
    /// One that this very disc has saved.
    bool IsOwnGame() const { return HoldsGame() && info.match.IsExact(); }

    bool free = true;     ///< there is no file
    bool valid = false;   ///< it was read, and is blank or intact
    bool foreign = false; ///< it is intact, but of another disc, or too old to tell
    bool corrupt = false; ///< by its size or its content
    bool blank = true;
    bool sizeRight = false;
    s32 size = 0; ///< of a file that wasn't read; no menu shows it
    SaveInfo_G info;
    String_Z<33> fileName;
};

class MemoryCardManager_C : public Manipulator_Z {
public:
    static constexpr s32 NbSlots = 4;
    /// The progress, zeros, an end marker and the checksum.
    static constexpr s32 PayloadSize = 67'584;

    MemoryCardManager_C() : Manipulator_Z(GroupMenu) {}
    void Init() override;
    void Update(f32 dt) override;
    /// The game's name on the card, from the texts of the language.
    void InitLanguageMC();

    // ---- What is on the card
    /// Reads the slots if anything has changed. A card that was put in is read a quarter of a second later, and none
    /// while an operation runs: ask again.
    SaveResult GetInfoDirectory();
    /// Reads them in any case: another program may have saved there since.
    SaveResult ReadCard();
    void InitInfoDirectory();
    /// For cards that need a directory; this one doesn't.
    SaveResult CreateSaveDirectory();
    const SaveSlot_G& GetSlot(s32 slot) const { return slots[slot]; }

    // ---- Beside the game that is played. Both look at the file itself.
    /// Whether all that the player has won and found is saved there.
    bool HoldsAll(s32 slot) const { return Compare(slot).isComplete; }
    /// Whether a save would take the place of a game that he hasn't gone on from: ask him first.
    bool IsAnothersGame(s32 slot) const { return slots[slot].HoldsGame() && !Compare(slot).isOutgrown; }

    // ---- Operations. They answer whether they have started; one that hasn't is told by its poll as ended, too.
    bool SaveGame(s32 slot, SaveKind kind = SaveKind::Whole);
    // For a menu that makes and deletes saves one by one; this game has none.
    /// Starts a new profile and saves it.
    bool CreateGame(s32 slot);
    /// The slot's file, as the last GetInfoDirectory found it.
    bool DeleteGame(s32 slot);
    bool FormatMC(bool async);
    /// To the console's own menu, where there is room to be made; this host starts the program anew.
    void ResetManageMC();
    /// Of all four.
    void GetSaveSync(SaveState& state, SaveResult& result);
    bool LoadGame(s32 slot);
    /// Done is told once. A save that was read well but can't be used gives Ok: ask IsLoadCorrupt.
    void GetLoadSync(SaveState& state, SaveResult& result);
    bool IsLoadCorrupt() const { return loadCorrupt; }
    bool IsBusy() const { return running != Operation::None; }
    /// All of a save but the card.
    bool FakeSave(SaveKind kind);

private:
    enum class Operation : u8 { None, Write, Load };
    static constexpr s32 MostFilesListed = 127;
    using Payload = DynArray_Z<u8>;

    SaveBalance_G Compare(s32 slot) const;
    SaveResult Prepare(s32 slot);
    SaveResult Fill(SaveKind kind);
    SaveResult WritePayload(s32 slot);
    /// The file that a save of that slot may replace, or a new name.
    String_Z<33> GetFileToWrite(s32 slot) const;
    bool WriteStarted(SaveResult result);
    void OperationEnded(SaveResult result);
    static SaveSlot_G ReadFile(const FileInfo_Z& file);
    static void ReadPayload(SaveSlot_G& slot);

    SaveSlot_G slots[NbSlots];
    FileInfo_Z directory[MostFilesListed];
    bool directoryValid = false;
    SaveResult scanResult = SaveResult::Ok;
    f32 rescanDelay = 0; ///< seconds
    SaveResult cardStatus = SaveResult::Ok;

    Operation running = Operation::None;
    Payload payload;                        ///< while one runs
    std::optional<SaveResult> writeRefused; ///< why the last write didn't start
    std::optional<SaveResult> loadEnded;    ///< until it is told
    bool loadCorrupt = false;
};

/// The one of the whole run.
MemoryCardManager_C& MemoryCard();
