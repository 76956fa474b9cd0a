/// What belongs to the player and not to a level: settings, play time and the shop. It also turns all progress into the
/// bytes of a save and back (DVXGameMgr_Progress.cpp); bytes that don't fit the game's levels change nothing.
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
    static constexpr s32 NormalScreen = 0, WideScreen = 1;

    s32 videoMode = NormalScreen;
    bool isScreenChosen = false; ///< else the picture has the window's shape
    s32 musicVolume = UsualVolume, sfxVolume = UsualVolume, dialogVolume = UsualVolume;
    u32 cameraSensitivity = 16;
    s32 screenX = 0, screenY = 0;
    bool subtitles = true;
    bool invertX = false, invertY = false; ///< the camera's stick
    Difficulty difficulty = Difficulty::Normal;
    bool difficultiesOpen[4] = {true, true, true, true}; ///< from Easy on
    bool extraFlags[4] = {};
};

/// How far a player has come, in a few figures.
struct ProfileInfo_G {
    f32 hours = 0, seconds = 0; ///< whole hours played, and seconds within the hour
    f32 advancement = 0;        ///< from 0 to 1
    s32 levelId = 1;
    String_Z<19> name;
    u32 number = 0; ///< no other game has it; 0 until the first save
};

/// How the levels and missions of a save go with those of this game.
struct SaveMatch_G {
    bool IsExact() const { return isCovered && differences == 0; }

    bool isOurs = false;    ///< most levels are the same
    bool isCovered = false; ///< nothing that the save names is missing here
    s32 differences = 0;    ///< what only one of the two has
};

/// What a save and the game that is played have of each other. Two games have nothing of each other, however alike they
/// are.
struct SaveBalance_G {
    bool isComplete = false; ///< all that the player has won and found is in the save
    bool isOutgrown = false; ///< he has gone on from it: the save has nothing that he hasn't
};

/// What a list of saves shows of each.
struct SaveInfo_G {
    SaveDate_Z date;
    ProfileInfo_G profile;
    s32 points = 0;
    SaveMatch_G match;
};

/// What is brought up to date by a save. The rest is as it was in the last whole save or load.
enum class SaveKind : s32 {
    Whole = 0,
    Shop = 1,
    Scores = 2,
    ShopScoresSettings = 3,
    Settings = 4,
    Blank = 5, ///< a file that holds nothing
};

/// Games that are played one after the other, such as a championship. This disc has none.
class IsToBePlayed : public HeapObject_Z {
public:
    virtual ~IsToBePlayed() = default;
};

class SaveContents_G;

class DVXGameMgr_G : public HeapObject_Z, public CInputDef_G {
public:
    static constexpr s32 MaxProgressSize = 65'535;

    /// The usual settings.
    void InitConfiguration();
    /// No play time, an empty shop.
    void Init();
    void InitSaveStruct(bool forgetName);

    // ---- Settings. Volumes are steps from 0 to 16.
    GameSettings_G& GetConfig() { return config; }
    void SetVideoMode(s32 mode);
    /// The picture has the window's shape until a video mode is set.
    void FollowWindow();
    void SetMusicVolume(s32 step);
    void SetSfxVolume(s32 step);
    void SetDialogVolume(s32 step);
    void ChangeMusicVolume(s32 steps) { SetMusicVolume(config.musicVolume + steps); }
    void ChangeSfxVolume(s32 steps) { SetSfxVolume(config.sfxVolume + steps); }
    void ChangeDialogVolume(s32 steps) { SetDialogVolume(config.dialogVolume + steps); }
    s32 GetSfxVolume() const { return config.sfxVolume; }
    s32 GetDialogVolume() const { return config.dialogVolume; }
    /// Effects fade with the picture; music and speech don't.
    void SetFadeVolume(f32 factor);
    /// -1 until the first fade.
    f32 GetFadeVolume() const { return fadeVolume; }
    void SetScreenPosX(s32 x);
    void SetScreenPosY(s32 y);
    bool GetSubTitles() const { return config.subtitles; }
    bool GetInvertX() const { return config.invertX; }
    bool GetInvertY() const { return config.invertY; }
    Difficulty GetDifficulty() const { return config.difficulty; }
    /// By the number of the mode, 1 (easy) to 4 (nightmare).
    bool IsDifficultyOpen(s32 mode) const;
    void OpenDifficulty(s32 mode);
    /// By the number of its texts. One that the disc doesn't offer is logged and changes nothing.
    void SetCurrentLanguage(s32 id);
    s32 GetCurrentLanguage() const;
    /// The one that was named for this run or else kept, or that of the console, if the disc offers it; else the first.
    /// False when it offers none.
    bool SetLanguageAuto();
    /// In a file, for the next run. From then on they hold for whatever save is loaded.
    void KeepSettings();
    bool AreSettingsKept() const { return settingsKept; }

    // ---- The profile
    Shop& GetShop() { return shop; }
    bool IsCheatActive(Cheat cheat) const { return shop.IsActive(cheat); }
    s32 GetMoney() const { return shop.GetMoney(); }
    void AddMoney(s32 points) { shop.AddMoney(points); }
    void AddTime(f32 dt);
    /// Level and advancement are those of the last save or load, or of when he left for the main menu.
    const ProfileInfo_G& GetProfile() const { return profile; }
    const char* GetProfileName() const { return profile.name; }
    /// Where he stands on his own feet, whoever he is: after a save he goes on from there.
    void NoteFirmPlace(const Vec3f& position, const Quat& rotation);
    const HeroPlace_G& GetFirmPlace() const { return firmPlace; }
    /// He goes on from there, for as long as the program runs.
    void KeepPlace();
    /// Whether there is a game in memory to go on with.
    bool HasPlace() const { return hasPlace; }
    /// Where the hero stood then.
    const HeroPlace_G& GetSavedPlace() const { return savedPlace; }

    // ---- What the menus have chosen
    /// Owns them from now on; those before are deleted.
    void SetIsToBePlayed(IsToBePlayed* games) { toBePlayed.reset(games); }
    IsToBePlayed* GetIsToBePlayed() const { return toBePlayed.get(); }

    // ---- Saves. The writers answer the length; 0, with a line in the log, when there is nothing fit to keep.
    s32 SaveDataToBuffer(std::span<u8> buffer, SaveKind kind = SaveKind::Whole);
    /// Everything starts anew but the player's name; then a whole save.
    s32 CreateNewProfileBuffer(std::span<u8> buffer);
    /// Without `full`, shop and settings stay as they are; with `keepSettings` the settings are taken but not applied.
    /// False, with a line in the log, for bytes that aren't a save of this game.
    bool LoadDataFromBuffer(std::span<const u8> buffer, bool keepSettings, bool full);
    /// Bytes that are no save of this game have nothing.
    SaveBalance_G Compare(std::span<const u8> save);
    /// False when it could not be loaded.
    bool LoadInfoFromBuffer(std::span<const u8> buffer, SaveInfo_G& info);

private:
    /// Where the sections begin that can be brought up to date by themselves.
    struct SectionOffsets {
        s32 shop = 0, settings = 0, scores = 0, advancement = 0;
    };
    struct LastSavedBuffer {
        DynArray_Z<u8> bytes;
        SectionOffsets offsets;
        u32 number = 0; ///< of the game that it is of
    };
    struct Header;

    SectionOffsets Transfer(ProgressStream_G& save, Header& header, const SaveContents_G& contents);
    Header GetHeader() const;
    bool Fits(std::span<const u8> buffer, const SaveContents_G& contents);
    /// False when this game can't use the save.
    bool FindContents(std::span<const u8> buffer, SaveContents_G& out);
    void Load(std::span<const u8> buffer, const SaveContents_G& contents, bool keepSettings, bool full);
    s32 SaveWhole(std::span<u8> buffer);
    s32 SaveSections(std::span<u8> buffer, SaveKind kind);
    /// Keeps the progress as the last save. False, with a line in the log, when it is too large.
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

/// The one of the whole run.
DVXGameMgr_G& Profile();
