/// Manages the four saves on the memory card. Only one operation runs at a time. A menu that starts one polls for its
/// end and informs the player. A load replaces the progress only if the save is intact and has enough levels in common
/// with this game.
///
/// Several discs may share a card, and a disc gets new levels while it is being developed. So a slot can have several
/// files. It shows the file whose levels and missions are most like those of this game. A new save replaces this file
/// only in three cases:
/// - The file is blank.
/// - It was made with exactly the same levels and missions.
/// - It was made with fewer of them, and the player has continued from it.
///
/// In all other cases the file stays, and the save gets a new one next to it.
#pragma once

#include "DVXGameMgr_G.h"
#include "Manipulator_Z.h"
#include <optional>

struct SaveSlot_G {
    /// Whether a player can continue from it.
    bool HoldsGame() const { return valid && !blank; }
    /// Whether it was saved with exactly the levels and missions of this disc.
    bool IsOwnGame() const { return HoldsGame() && info.match.IsExact(); }

    bool free = true;     ///< there is no file
    bool valid = false;   ///< it was read, and is blank or a save that this game can use
    bool foreign = false; ///< it is intact, but of another disc, or too old to tell
    bool corrupt = false; ///< its size or content is wrong
    bool blank = true;
    bool sizeRight = false;
    s32 size = 0;    ///< the size of a file that couldn't be read; no menu shows it
    s64 changed = 0; ///< when the file was last written; a later time is a higher number
    SaveInfo_G info;
    String_Z<33> fileName;
};

class MemoryCardManager_C : public Manipulator_Z {
public:
    static constexpr s32 NbSlots = 4;
    /// The size of a save in bytes: what SaveDataToBuffer writes, then zeros, an end marker and the checksum.
    static constexpr s32 PayloadSize = 67'584;

    MemoryCardManager_C() : Manipulator_Z(GroupMenu) {}
    void Init() override;
    void Update(f32 dt) override;
    /// Sets the game's name on the card, in the current language.
    void InitLanguageMC();

    // ---- What is on the card
    /// Reads the slots the first time, after each write, and when a card was put in. It doesn't read while an operation
    /// runs, nor in the first quarter of a second after a card was put in: call it again later.
    SaveResult GetInfoDirectory();
    /// Reads the slots again, even if nothing seems to have changed: another program may have saved there. Does nothing
    /// while an operation runs.
    SaveResult ReadCard();
    void InitInfoDirectory();
    /// For cards that need a directory; this one doesn't.
    SaveResult CreateSaveDirectory();
    const SaveSlot_G& GetSlot(s32 slot) const { return slots[slot]; }

    // ---- Comparing the slots with the game that is being played. These functions read the files themselves.
    /// Whether all the player's achievements are saved.
    bool HoldsAll();
    /// Whether the slot holds a game that the player hasn't continued from. Ask him before you save there.
    bool IsAnothersGame(s32 slot) const { return slots[slot].HoldsGame() && !Compare(slot).isOutgrown; }
    bool HoldsAnothersGame() const;
    /// The last slot with the player's own game; -1 if he hasn't saved it yet.
    s32 FindOwnGame() const;

    // ---- Operations. Each answers whether it has started. One that couldn't start is reported like one that has
    // failed: GetSaveSync or GetLoadSync gives the reason as its result.
    bool SaveGame(s32 slot, SaveKind kind = SaveKind::Whole);
    // CreateGame and DeleteGame are for a menu that makes and deletes saves one by one; this game has none.
    /// Starts a new profile and saves it.
    bool CreateGame(s32 slot);
    /// Deletes the file that the slot shows, unless it belongs to another disc.
    bool DeleteGame(s32 slot);
    bool FormatMC(bool async);
    /// Meant to open the console's own menu, where the player can make room on the card. On a PC it only restarts the
    /// program.
    void ResetManageMC();
    /// The state of SaveGame, CreateGame, DeleteGame and FormatMC.
    void GetSaveSync(SaveState& state, SaveResult& result);
    bool LoadGame(s32 slot);
    /// The state of LoadGame. Answers Done only once. The result is also Ok for a save that was read but can't be used:
    /// see IsLoadCorrupt.
    void GetLoadSync(SaveState& state, SaveResult& result);
    bool IsLoadCorrupt() const { return loadCorrupt; }
    bool IsBusy() const { return running != Operation::None; }
    /// Makes the bytes of a save, but doesn't write them to the card.
    bool FakeSave(SaveKind kind);

private:
    enum class Operation : u8 { None, Write, Load };
    static constexpr s32 MostFilesListed = 127;
    using Payload = DynArray_Z<u8>;

    SaveBalance_G Compare(s32 slot) const;
    SaveResult Prepare(s32 slot);
    SaveResult Fill(SaveKind kind);
    SaveResult WritePayload(s32 slot);
    /// The file that a save in that slot may replace, or a new name.
    String_Z<33> GetFileToWrite(s32 slot) const;
    bool WriteStarted(SaveResult result);
    void OperationEnded(SaveResult result);
    static SaveSlot_G ReadFile(const FileInfo_Z& file);
    static void ReadPayload(SaveSlot_G& slot);

    SaveSlot_G slots[NbSlots];
    FileInfo_Z directory[MostFilesListed];
    bool directoryValid = false;
    SaveResult scanResult = SaveResult::Ok;
    f32 rescanDelay = 0; ///< seconds until a card that was put in can be read
    SaveResult cardStatus = SaveResult::Ok;

    Operation running = Operation::None;
    Payload payload;                        ///< the bytes of the save, while an operation runs
    std::optional<SaveResult> writeRefused; ///< why the last write didn't start
    std::optional<SaveResult> loadEnded;    ///< the result of the last load, until GetLoadSync answers it
    bool loadCorrupt = false;
};

/// The only instance; it exists for the whole run.
MemoryCardManager_C& MemoryCard();
