// The bytes of a save: its length, then these sections, with a marker before each and one at the end.
//
//     8   date
//     36  hours, seconds, advancement, level, name
//     125 shop
//     57  settings
//         which things the player was told about: two lists of class and flag
//     12  health, maximum health, lives
//         three ranks for each mission that keeps them
//         each level: its missions, what is collected, beaten and broken, what lies where it was dropped
//     28  the hero's position and rotation
//
// After the last marker come the names of the levels and missions (SaveContents_G.h), the game's number, and what the
// player must still be told. Older saves have zeros there.
#include "DVXGameMgr_G.h"
#include "File_Z.h"
#include "LevelData_G.h"
#include "Log_Z.h"
#include "LogicLevel_G.h"
#include "MissionInfo_G.h"
#include "ProgressStream_G.h"
#include "SaveContents_G.h"
#include "ScriptManager_G.h"
#include "UnLockEvents_G.h"
#include "VibrationManager_C.h"
#include <algorithm>
#include <bit>
#include <functional>
#include <numeric>
#include <random>

using Mode = ProgressStream_G::Mode;

// Bytes in a save.
constexpr size_t ProfileNameSize = 20, RankedNameSize = 4, TextInfoSize = 8, DroppedThingSize = 32;

/// A copy of the sections of fixed size at the start, because a load may use only some of them.
struct DVXGameMgr_G::Header {
    SectionOffsets Transfer(ProgressStream_G& save);
    void TransferSettings(ProgressStream_G& save);

    s32 length = 0;
    SaveDate_Z date; ///< never set: the console has no calendar
    ProfileInfo_G profile;
    Shop shop;
    GameSettings_G settings;
    bool vibrations = true;
    s32 language = 0;
};

DVXGameMgr_G::SectionOffsets DVXGameMgr_G::Header::Transfer(ProgressStream_G& save) {
    SectionOffsets offsets;
    save.Fields(length);
    save.Marker();
    save.Fields(date.second, date.minute, date.hour, date.day, date.month);
    save.Reserved(1);
    save.Fields(date.year);
    save.Marker();
    save.Fields(profile.hours, profile.seconds, profile.advancement, profile.levelId);
    save.Text(profile.name, ProfileNameSize);
    save.Marker();
    offsets.shop = save.Offset();
    shop.Transfer(save);
    save.Marker();
    offsets.settings = save.Offset();
    TransferSettings(save);
    save.Marker();
    return offsets;
}

void DVXGameMgr_G::Header::TransferSettings(ProgressStream_G& save) {
    constexpr s32 FarthestScreenPos = 0x7FFF;
    save.Fields(settings.videoMode);
    for (s32* volume : {&settings.musicVolume, &settings.sfxVolume, &settings.dialogVolume})
        save.Clamped(*volume, 0, GameSettings_G::FullVolume);
    save.Clamped(settings.cameraSensitivity, GameSettings_G::SensitivityStep, GameSettings_G::FullSensitivity);
    for (s32* position : {&settings.screenX, &settings.screenY})
        save.Clamped(*position, -FarthestScreenPos, FarthestScreenPos);
    save.Fields(settings.subtitles, settings.invertX, settings.invertY);
    save.Reserved(1);
    s32 difficulty = s32(settings.difficulty);
    save.Clamped(difficulty, s32(Difficulty::Baby), s32(Difficulty::Nightmare));
    settings.difficulty = Difficulty(difficulty);
    save.Fields(settings.isScreenChosen, settings.difficultiesOpen, settings.extraFlags);
    save.Reserved(3);
    save.Reserved(4); // not spare: older saves have the sound mode here
    save.Fields(vibrations, language);
}

namespace {

void TransferTextInfos(ProgressStream_G& save, TextInfoList& list) {
    const s32 count = save.Count(list.GetSize(), TextInfoSize);
    for (s32 i = 0; i < count; ++i) {
        CloneClassTextInfo entry = save.IsWriting() ? list[i] : CloneClassTextInfo();
        u32 shown = entry.Shown;
        save.Fields(entry.Class, shown);
        if (!save.IsReading()) continue;
        for (CloneClassTextInfo& known : list)
            if (known.Class == entry.Class) known.Shown = shown != 0;
    }
}

void TransferPlayer(ProgressStream_G& save, PlayerSaveStruct_G& player) {
    constexpr s32 MostLives = 1'000'000'000;
    save.Clamped(player.Health, 0, PlayerSaveStruct_G::MostHealth);
    save.Clamped(player.HealthMax, 0, PlayerSaveStruct_G::MostHealth);
    save.Clamped(player.Lives, 0, MostLives);
}

void TransferHighScores(ProgressStream_G& save, const SaveContents_G& contents) {
    MissionRecord_G gone;
    const auto transfer = [&](MISSION_TYPE type, MissionRecord_G* known) {
        if (!MissionInfo_G::Of(type).KeepsHighScores) return;
        MissionRecord_G& mission = known ? *known : gone;
        for (s32 rank = 0; rank < MissionRecord_G::NbRanks; ++rank) {
            save.Fields(mission.BestScores[rank], mission.BestTimes[rank]);
            save.Text(mission.BestNames[rank], RankedNameSize);
        }
    };
    contents.ForEach(transfer, [](const LevelData_G*) {});
}

void TransferMission(ProgressStream_G& save, MissionRecord_G& mission) {
    bool wasRunning = mission.Story.Running; // a copy, so that loading a save doesn't set Running
    save.Fields(mission.NbTimesPlayed, mission.Story.Won, mission.NbTimesWon, wasRunning, mission.KeptByte);
}

void TransferLevel(ProgressStream_G& save, LevelAdvancement_G& level) {
    // This bit in the last word of `broken` marks an open level. No thing uses the bit, so it is 0 in old saves.
    constexpr u32 BeenThere = 1u << 31;
    static_assert(LevelBits_G::Size % 32 < 31);
    LevelBits_G broken = level.BrokenBits;
    u32& last = *std::rbegin(broken.words);
    if (level.LevelOpened) last |= BeenThere;
    save.Fields(level.CollectedBits.words, level.KillCounters, broken.words);
    if (save.IsReading()) {
        level.LevelOpened = (last & BeenThere) != 0;
        last &= ~BeenThere;
        level.BrokenBits = broken;
    }

    using Dropped = LevelAdvancement_G::AgentPosition;
    const s32 count = save.Count(level.AgentPositions.GetSize(), DroppedThingSize);
    for (s32 i = 0; i < count; ++i) {
        Dropped thing = save.IsWriting() ? level.AgentPositions[i] : Dropped{Name_Z(), VEC3F_NULL, QUAT_NULL};
        save.Fields(thing.agent, thing.position, thing.rotation);
        if (save.IsReading()) level.AgentPositions.Add(thing);
    }
}

void TransferAdvancement(ProgressStream_G& save, const SaveContents_G& contents) {
    MissionRecord_G goneMission;
    LevelAdvancement_G goneLevel;
    contents.ForEach(
        [&](MISSION_TYPE, MissionRecord_G* mission) { TransferMission(save, mission ? *mission : goneMission); },
        [&](LevelData_G* level) { TransferLevel(save, level ? level->Advancement : goneLevel); });
}

void ApplyRumble(bool vibrations) {
    VibrationManager_C& rumble = VibrationMgr();
    vibrations ? rumble.ActivateVibrations() : rumble.DeactivateVibrations();
}

} // namespace

DVXGameMgr_G::SectionOffsets DVXGameMgr_G::Transfer(ProgressStream_G& save, Header& header,
                                                    const SaveContents_G& contents) {
    SectionOffsets offsets = header.Transfer(save);
    TransferTextInfos(save, ScriptMgr().CollectTextInfos);
    TransferTextInfos(save, ScriptMgr().CarryingTextInfos);
    save.Marker();
    TransferPlayer(save, ScriptMgr().PlayerSave);
    save.Marker();
    offsets.scores = save.Offset();
    TransferHighScores(save, contents);
    save.Marker();
    offsets.advancement = save.Offset();
    TransferAdvancement(save, contents);
    save.Marker();
    save.Fields(savedPlace.position, savedPlace.rotation);
    save.Marker();
    return offsets;
}

DVXGameMgr_G::Header DVXGameMgr_G::GetHeader() const {
    Header header;
    header.profile = profile;
    if (savedPlace.level < 0) header.profile.levelId = -1; // a load then starts the first level
    header.shop = shop;
    header.settings = config;
    header.vibrations = VibrationMgr().AreVibrationsEnabled();
    header.language = GetCurrentLanguage();
    return header;
}

// ---- Comparing a save with the game in memory

namespace {

/// Whether the mission has been won and counts as an achievement. It counts if it has a name that the player sees,
/// gives points or ends a chapter.
bool IsAchieved(const MissionDef_G& mission) {
    const auto isItsEnd = [&](const LogicLevel_G* chapter) { return chapter->EndMission == &mission; };
    return mission.Story.Won && (*mission.GetShownName() || mission.PointsReward > 0 ||
                                 std::ranges::any_of(ScriptMgr().GetLogicLevels(), isItsEnd));
}

/// How often the mission was played. Unlike `Won`, the number stays when the mission has to be won again. A win counts
/// as at least one play, because a checkpoint is won without being played.
s32 CountPlays(const MissionRecord_G& mission) { return Max(mission.NbTimesPlayed, s32(mission.Story.Won)); }

s32 CountCollected(const LevelBits_G& bits) {
    return std::accumulate(std::begin(bits.words), std::end(bits.words), 0,
                           [](s32 sum, u32 word) { return sum + std::popcount(word); });
}

s32 CountAchievements() {
    s32 count = 0;
    for (const LevelData_G* level : ScriptMgr().GetLevels())
        count += CountCollected(level->Advancement.CollectedBits) +
                 s32(std::ranges::count_if(level->Advancement.GetMissions(),
                                           [](const MissionDef_G* mission) { return IsAchieved(*mission); }));
    return count;
}

/// The number that identifies the saved game. An older save has none, so a hash of its bytes is used instead.
u32 ReadNumber(std::span<const u8> save, ProgressStream_G& behindNames) {
    u32 number = 0;
    behindNames.Fields(number);
    if (number != 0) return number;
    s32 length = 0;
    ProgressStream_G(save, Mode::Read).Fields(length);
    return Name_Z::GetID(save.data(), length, 0);
}

} // namespace

SaveBalance_G DVXGameMgr_G::Compare(std::span<const u8> save) {
    const s32 achieved = CountAchievements();
    SaveContents_G contents;
    if (!FindContents(save, contents)) return {.isComplete = achieved == 0};
    ProgressStream_G rest(contents.GetRest(), Mode::Read);
    if (ReadNumber(save, rest) != profile.number) return {.isComplete = achieved == 0};
    Header header;
    ProgressStream_G before(save, Mode::Check);
    const s32 from = Transfer(before, header, contents).advancement;

    s32 kept = 0;
    bool isOutgrown = true;
    ProgressStream_G in(save.subspan(size_t(from)), Mode::Read);
    contents.ForEach(
        [&](MISSION_TYPE, const MissionDef_G* mission) {
            MissionRecord_G saved;
            TransferMission(in, saved);
            if (!mission) return; // this disc doesn't have the mission: leave it out of the comparison
            kept += IsAchieved(*mission) && saved.Story.Won;
            isOutgrown &= CountPlays(saved) <= CountPlays(*mission);
        },
        [&](const LevelData_G* level) {
            LevelAdvancement_G saved;
            TransferLevel(in, saved);
            if (!level) return;
            LevelBits_G both = level->Advancement.CollectedBits;
            std::ranges::transform(both.words, saved.CollectedBits.words, both.words, std::bit_and());
            kept += CountCollected(both);
            isOutgrown &= CountCollected(both) == CountCollected(saved.CollectedBits);
        });
    return {.isComplete = kept == achieved, .isOutgrown = isOutgrown};
}

// ---- Writing

s32 DVXGameMgr_G::SaveDataToBuffer(std::span<u8> buffer, SaveKind kind) {
    const s32 length = kind == SaveKind::Whole ? SaveWhole(buffer) : SaveSections(buffer, kind);
    if (length == 0) return 0;
    const std::span<u8> rest = buffer.subspan(size_t(length));
    ProgressStream_G behind(rest);
    SaveContents_G::WriteNames(behind);
    behind.Fields(lastSaved.number);
    UnlockEvents().TransferNotices(behind);
    behind.Text(savedPlace.startBase, savedPlace.startBase.Capacity());
    if (behind.IsFailed()) std::ranges::fill(rest, u8(0));
    return length;
}

void DVXGameMgr_G::NoteFirmPlace(const Vec3f& position, const Quat& rotation) {
    firmPlace = {position, rotation, ScriptMgr().GetLevelDataId(CurrentLevel()), {}};
}

void DVXGameMgr_G::NoteNextLevel(s32 level, const char* startBase) {
    firmPlace = {HeroPlace_G::AtStart, QUAT_NULL, level, String_Z<32>(startBase)};
}

void DVXGameMgr_G::KeepPlace() {
    profile.advancement = ScriptMgr().GetLogicAdvancement();
    if (!ScriptMgr().GetMainPlayer() || ScriptMgr().GetNbPlayer() > 1) return;
    profile.levelId = firmPlace.level;
    savedPlace = firmPlace;
    hasPlace = true;
    ScriptMgr().LevelAside = nullptr;
}

s32 DVXGameMgr_G::SaveWhole(std::span<u8> buffer) {
    KeepPlace();
    if (profile.number == 0) profile.number = std::random_device()();
    if (!Remember()) return 0;
    if (lastSaved.bytes.GetSize() > std::ssize(buffer)) return 0;
    std::ranges::copy(lastSaved.bytes, buffer.begin());
    return lastSaved.bytes.GetSize();
}

bool DVXGameMgr_G::Remember() {
    DynArray_Z<u8> bytes;
    if (!bytes.SetSize(MaxProgressSize)) return false;
    Header header = GetHeader();
    ProgressStream_G save(bytes);
    const SectionOffsets offsets = Transfer(save, header, {});
    if (save.IsFailed()) {
        LogLine("Le buffer de sauvegarde est pété (at byte %d)", save.Offset());
        return false;
    }
    s32 length = save.Offset();
    ProgressStream_G(bytes).Fields(length);
    bytes.SetSize(length);
    lastSaved = {std::move(bytes), offsets, profile.number};
    return true;
}

s32 DVXGameMgr_G::SaveSections(std::span<u8> buffer, SaveKind kind) {
    const std::span<u8> last = lastSaved.bytes;
    // `lastSaved` has the bytes of the last whole save or load. It may be empty. It may also no longer fit this game,
    // because a script has added levels or missions since.
    if (last.size() > buffer.size() || !Fits(last, {})) {
        LogLine("A part of the progress can only be saved after a whole save or a load");
        return 0;
    }
    const auto wanted = [&](SaveKind section) { return kind == section || kind == SaveKind::ShopScoresSettings; };
    const auto writerAt = [&](s32 offset) { return ProgressStream_G(last.subspan(size_t(offset))); };
    if (auto save = writerAt(lastSaved.offsets.shop); wanted(SaveKind::Shop)) shop.Transfer(save);
    if (auto save = writerAt(lastSaved.offsets.scores); wanted(SaveKind::Scores)) TransferHighScores(save, {});
    if (auto save = writerAt(lastSaved.offsets.settings); wanted(SaveKind::Settings))
        GetHeader().TransferSettings(save);
    std::ranges::copy(last, buffer.begin());
    return s32(last.size());
}

s32 DVXGameMgr_G::CreateNewProfileBuffer(std::span<u8> buffer) {
    InitSaveStruct(false);
    ScriptMgr().ResetAdvancement();
    shop.Reset();
    if (!settingsKept) {
        VibrationMgr().ActivateVibrations();
        ApplySettings({});
    }
    return SaveDataToBuffer(buffer);
}

// ---- Reading

bool DVXGameMgr_G::Fits(std::span<const u8> buffer, const SaveContents_G& contents) {
    Header header;
    ProgressStream_G check(buffer, Mode::Check);
    Transfer(check, header, contents);
    ProgressStream_G(buffer, Mode::Read).Fields(header.length);
    return !check.IsFailed() && header.length == check.Offset();
}

bool DVXGameMgr_G::FindContents(std::span<const u8> buffer, SaveContents_G& out) {
    const auto isIt = [&](const SaveContents_G& contents) {
        out = contents;
        return contents.Match().isOurs && Fits(buffer, contents);
    };
    const SaveContents_G named(buffer);
    return (!named.AreNamed() && isIt(SaveContents_G::OfFirstDisc())) || isIt(named);
}

/// The level in which a loaded game continues. If this game doesn't have the save's level, it is the first one.
static s32 WhereToContinue(s32 savedLevel) { return savedLevel >= 0 ? savedLevel : ProfileInfo_G().levelId; }

bool DVXGameMgr_G::LoadInfoFromBuffer(std::span<const u8> buffer, SaveInfo_G& info) {
    SaveContents_G contents;
    if (!FindContents(buffer, contents)) return false;
    Header header;
    ProgressStream_G save(buffer, Mode::Read);
    header.Transfer(save);
    info = {header.date, header.profile, header.shop.GetMoney(), contents.Match()};
    info.profile.levelId = WhereToContinue(contents.FindLevel(header.profile.levelId));
    return true;
}

bool DVXGameMgr_G::LoadDataFromBuffer(std::span<const u8> buffer, bool keepSettings, bool full) {
    SaveContents_G contents;
    if (!FindContents(buffer, contents)) {
        LogLine("Error while saving or loading: the save is damaged, or was made with other levels");
        return false;
    }
    Load(buffer, contents, keepSettings, full);
    return true;
}

void DVXGameMgr_G::Load(std::span<const u8> buffer, const SaveContents_G& contents, bool keepSettings, bool full) {
    ScriptManager_G& game = ScriptMgr();
    game.ResetAdvancement();
    Header header;
    ProgressStream_G save(buffer, Mode::Read);
    Transfer(save, header, contents);
    if (game.PlayerSave.IsPlayerDead()) game.PlayerSave.Health = game.PlayerSave.HealthMax; // he was dying
    const s32 level = contents.FindLevel(header.profile.levelId);
    profile = header.profile;
    ProgressStream_G rest(contents.GetRest(), Mode::Read);
    profile.number = ReadNumber(buffer, rest);
    profile.levelId = WhereToContinue(level);
    savedPlace.level = level;
    if (full) {
        shop = header.shop;
        if (settingsKept) { // from the save's settings, take only what he has unlocked
            std::ranges::copy(header.settings.difficultiesOpen, config.difficultiesOpen);
            std::ranges::copy(header.settings.extraFlags, config.extraFlags);
        } else {
            if (!keepSettings) {
                ApplyRumble(header.vibrations);
                ApplySettings(header.settings);
            }
            config = header.settings;
        }
        Remember();
    }

    // Forget the abilities that were open before the load. The unlock rules then open everything that the player has
    // reached in the save.
    game.UnlockFlags = 0;
    game.CheckUnlock(true);
    UnlockEvents().TransferNotices(rest);
    savedPlace.startBase.Empty();
    if (level >= 0) rest.Text(savedPlace.startBase, savedPlace.startBase.Capacity());
    hasPlace = true;
}

// ---- The file of settings

static constexpr const char* SettingsFile = "SETTINGS.DAT";
static constexpr size_t SettingsSize = 57;

void DVXGameMgr_G::KeepSettings() {
    u8 bytes[SettingsSize];
    ProgressStream_G stream(bytes);
    GetHeader().TransferSettings(stream);
    File_Z file;
    settingsKept = true;
    if (!file.Open(SettingsFile, FileMode::Write) || !file.Write(bytes, sizeof bytes) || !file.Close())
        LogLine("The settings can't be kept for the next time");
}

void DVXGameMgr_G::ReadKeptSettings() {
    u8 bytes[SettingsSize];
    File_Z file;
    if (!file.Open(SettingsFile, FileMode::Read | FileMode::FromHost) || !file.Read(bytes, sizeof bytes)) return;
    Header header;
    ProgressStream_G stream(bytes, Mode::Read);
    header.TransferSettings(stream);
    settingsKept = true;
    keptLanguage = header.language;
    ApplyRumble(header.vibrations);
    ApplySettings(header.settings);
}
