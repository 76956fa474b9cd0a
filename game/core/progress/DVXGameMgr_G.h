/// What belongs to the player and not to a level: settings, play time and the shop. It also writes all progress into
/// the bytes of a save, and reads it back (DVXGameMgr_Progress.cpp). A save that is damaged, or has too few levels in
/// common with this game, is refused, and the progress stays as it is.
#pragma once

#include "CInputDef_G.h"
#include "DynArray_Z.h"
#include "HeroPlace_G.h"
#include "SaveGame_Z.h"
#include "Shop.h"
#include <memory>

enum class Difficulty : s32 { Baby = 0, Easy = 1, Normal = 2, Difficult = 3, Nightmare = 4 };

struct GameSettings_G {
    static constexpr s32 FullVolume = 16, UsualVolume = 8;
    static constexpr s32 SensitivityStep = 2, UsualSensitivity = 16, FullSensitivity = 32;
    static constexpr s32 NormalScreen = 0, WideScreen = 1;

    s32 videoMode = NormalScreen;
    bool isScreenChosen = false; ///< whether `videoMode` applies; if not, the screen has the window's aspect ratio
    s32 musicVolume = UsualVolume, sfxVolume = UsualVolume, dialogVolume = UsualVolume;
    s32 cameraSensitivity = UsualSensitivity; ///< how far the mouse turns the camera
    s32 screenX = 0, screenY = 0;
    bool subtitles = true;
    bool invertX = false, invertY = false; ///< reverse the camera's stick and the mouse
    Difficulty difficulty = Difficulty::Normal;
    bool difficultiesOpen[4] = {true, true, true, true}; ///< Easy to Nightmare; Baby is always open
    bool extraFlags[4] = {};
};

/// How far a player has come, in a few figures.
struct ProfileInfo_G {
    f32 hours = 0, seconds = 0; ///< whole hours played, and seconds within the hour
    f32 advancement = 0;        ///< progress in the story, from 0 to 1
    s32 levelId = 1;
    String_Z<19> name;
    u32 number = 0; ///< identifies the game; 0 until it is saved
};

/// How well the levels and missions of a save match those of this game.
struct SaveMatch_G {
    bool IsExact() const { return isCovered && differences == 0; }

    /// Whether the save and this game have enough levels in common: more than half of the shorter list.
    bool isOurs = false;
    bool isCovered = false; ///< this game is known to have all levels and missions of the save
    s32 differences = 0;    ///< the number of levels and missions that only one of the two has
};

/// How the progress in a save compares with the game in memory. A save from a different playthrough counts as empty,
/// however similar its progress is.
struct SaveBalance_G {
    bool isComplete = false; ///< the save has all the player's achievements
    bool isOutgrown = false; ///< the save is from this playthrough, and the game in memory has all its progress
};

/// What is known about a save without loading it.
struct SaveInfo_G {
    SaveDate_Z date;
    ProfileInfo_G profile;
    s32 points = 0;
    SaveMatch_G match;
};

/// Which part of a save is updated. The rest stays as it was in the last whole save or load.
enum class SaveKind : s32 {
    Whole = 0,
    Shop = 1,
    Scores = 2,
    ShopScoresSettings = 3,
    Settings = 4,
    Blank = 5, ///< a file without content
};

/// Games that are played one after the other, such as a championship. The sample disc has none.
class IsToBePlayed : public HeapObject_Z {
public:
    virtual ~IsToBePlayed() = default;
};

class SaveContents_G;

class DVXGameMgr_G : public HeapObject_Z, public CInputDef_G {
public:
    static constexpr s32 MaxProgressSize = 65'535;

    /// Sets the default settings. Keeps `extraFlags`, which the game only loads and saves.
    void InitConfiguration();
    /// Resets the profile and the shop, and reads the settings that KeepSettings has written.
    void Init();
    void InitSaveStruct(bool forgetName);

    // ---- Settings. Volumes are steps from 0 to 16.
    GameSettings_G& GetConfig() { return config; }
    void SetVideoMode(s32 mode);
    /// Gives the screen the window's aspect ratio, until a video mode is set.
    void FollowWindow();
    void SetMusicVolume(s32 step);
    void SetSfxVolume(s32 step);
    void SetDialogVolume(s32 step);
    void ChangeMusicVolume(s32 steps) { SetMusicVolume(config.musicVolume + steps); }
    void ChangeSfxVolume(s32 steps) { SetSfxVolume(config.sfxVolume + steps); }
    void ChangeDialogVolume(s32 steps) { SetDialogVolume(config.dialogVolume + steps); }
    s32 GetSfxVolume() const { return config.sfxVolume; }
    s32 GetDialogVolume() const { return config.dialogVolume; }
    /// Fades the sound effects together with the screen. Music and speech don't fade.
    void SetFadeVolume(f32 factor);
    /// -1 until SetFadeVolume is called.
    f32 GetFadeVolume() const { return fadeVolume; }
    void SetScreenPosX(s32 x);
    void SetScreenPosY(s32 y);
    bool GetSubTitles() const { return config.subtitles; }
    /// 1 at the usual setting.
    f32 GetMouseSpeed() const { return f32(config.cameraSensitivity) / GameSettings_G::UsualSensitivity; }
    bool GetInvertX() const { return config.invertX; }
    bool GetInvertY() const { return config.invertY; }
    Difficulty GetDifficulty() const { return config.difficulty; }
    /// `mode` is a Difficulty. Baby is always open.
    bool IsDifficultyOpen(s32 mode) const;
    void OpenDifficulty(s32 mode);
    /// `id` is the number of the language's texts. If the disc doesn't offer the language, it is logged and nothing
    /// changes.
    void SetCurrentLanguage(s32 id);
    s32 GetCurrentLanguage() const;
    /// Chooses the language from the command line, or else the one in the file of KeepSettings, or else the console's.
    /// If the disc doesn't offer it, the first one is chosen. False when the disc offers none.
    bool SetLanguageAuto();
    /// Writes the settings to a file for the next run. From now on they are used instead of those in saves.
    void KeepSettings();
    bool AreSettingsKept() const { return settingsKept; }

    // ---- The profile
    Shop& GetShop() { return shop; }
    bool IsCheatActive(Cheat cheat) const { return shop.IsActive(cheat); }
    s32 GetMoney() const { return shop.GetMoney(); }
    void AddMoney(s32 points) { shop.AddMoney(points); }
    void AddTime(f32 dt);
    /// Level and progress are as of the last save, load or return to the main menu.
    const ProfileInfo_G& GetProfile() const { return profile; }
    const char* GetProfileName() const { return profile.name; }
    /// Notes the last place where the hero stood on firm ground. A game that is saved now continues there.
    void NoteFirmPlace(const Vec3f& position, const Quat& rotation);
    /// Makes a game that is saved now continue at the start of another level.
    void NoteNextLevel(s32 level, const char* startBase);
    const HeroPlace_G& GetFirmPlace() const { return firmPlace; }
    /// Remembers the last place from NoteFirmPlace, so that the player can continue there. The main menu and games for
    /// several players aren't part of his own game, so there the place stays as it was. This doesn't write a save.
    void KeepPlace();
    /// Whether there is a game in memory that the player can continue.
    bool HasPlace() const { return hasPlace; }
    /// The place that KeepPlace has kept, or that came with a loaded save.
    const HeroPlace_G& GetSavedPlace() const { return savedPlace; }

    // ---- What the menus have chosen
    /// Takes ownership of the games, and deletes the previous ones.
    void SetIsToBePlayed(IsToBePlayed* games) { toBePlayed.reset(games); }
    IsToBePlayed* GetIsToBePlayed() const { return toBePlayed.get(); }

    // ---- Saves. The functions that write a save answer its length, or 0 when they can't write it.
    s32 SaveDataToBuffer(std::span<u8> buffer, SaveKind kind = SaveKind::Whole);
    /// Starts a new game under the same player's name, and writes it as a whole save. Settings that KeepSettings has
    /// written stay as they are.
    s32 CreateNewProfileBuffer(std::span<u8> buffer);
    /// Replaces the game in memory with a save. False, with a line in the log, for bytes that aren't a save of this
    /// game.
    /// - `full`: also loads the shop and the settings. But if KeepSettings has written the player's settings to a file,
    ///   these stay, and the save only decides which difficulties are open.
    /// - `keepSettings`: the screen, the sound and rumble stay as they are, even if the loaded settings are different.
    bool LoadDataFromBuffer(std::span<const u8> buffer, bool keepSettings, bool full);
    /// Compares a save with the game in memory. Bytes that aren't a save of this game count as an empty save.
    SaveBalance_G Compare(std::span<const u8> save);
    /// False for bytes that aren't a save of this game.
    bool LoadInfoFromBuffer(std::span<const u8> buffer, SaveInfo_G& info);

private:
    /// Where the sections begin that can be updated or read on their own.
    struct SectionOffsets {
        s32 shop = 0, settings = 0, scores = 0, advancement = 0;
    };
    struct LastSavedBuffer {
        DynArray_Z<u8> bytes;
        SectionOffsets offsets;
        u32 number = 0; ///< identifies the game that was saved
    };
    struct Header;

    SectionOffsets Transfer(ProgressStream_G& save, Header& header, const SaveContents_G& contents);
    Header GetHeader() const;
    bool Fits(std::span<const u8> buffer, const SaveContents_G& contents);
    /// Finds out which levels and missions the save has. False when this game can't use the save.
    bool FindContents(std::span<const u8> buffer, SaveContents_G& out);
    void Load(std::span<const u8> buffer, const SaveContents_G& contents, bool keepSettings, bool full);
    s32 SaveWhole(std::span<u8> buffer);
    s32 SaveSections(std::span<u8> buffer, SaveKind kind);
    /// Writes the progress to `lastSaved`. False when it is too large, with a line in the log, or when the heap is
    /// full.
    bool Remember();
    void ApplySettings(const GameSettings_G& settings);
    void ReadKeptSettings();

    GameSettings_G config;
    Shop shop;
    ProfileInfo_G profile;
    bool hasPlace = false;
    HeroPlace_G firmPlace, savedPlace;
    LastSavedBuffer lastSaved;
    std::unique_ptr<IsToBePlayed> toBePlayed;
    f32 fadeVolume = -1;
    bool settingsKept = false;
    s32 keptLanguage = -1;
};

/// The only instance; it exists for the whole run.
DVXGameMgr_G& Profile();
