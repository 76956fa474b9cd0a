// What the start-up script defines: levels with their pictures, cutscenes, tunes and missions; characters; the lines of
// the page "Extras"; languages; what the hero says; the rules of unlocking.
#include "CharsData_G.h"
#include "GameCommands.h"
#include "Language_Z.h"
#include "LevelData_G.h"
#include "MenuDefinitions_G.h"
#include "Missions_G.h"
#include "MusicManager_G.h"
#include "ScriptManager_G.h"
#include "UnLockEvents_G.h"
#include <algorithm>

namespace {

using namespace Words;

// Rounds to the nearest whole number for values from zero up: 2.4 becomes 2.9 and then 2, while
// 2.6 becomes 3.1 and then 3.
s32 Rounded(f32 value) { return TruncToS32(value + 0.5f); }

// ---- Levels

bool AddLevel() {
    // Both texts are copied to local variables first, so that a text that doesn't fit adds no
    // half-filled level to the list.
    decltype(LevelData_G::LevelName) name;
    decltype(LevelData_G::BigFileName) code;
    LevelData_G* level = Copy(1, name) && Copy(2, code) ? ScriptMgr().AddLevelData() : nullptr;
    if (!level) return false;
    UpperCase(code.Get());
    level->LevelName = name;
    level->BigFileName = code;
    // MakeAllLevelsBF builds only the levels that have this set. A level without it can still be
    // played.
    level->InAllLevelsBuild = Value(3) > 0;
    level->NameTextId = Rounded(Value(4));
    // The level is already in the list, so its index is the count minus one. The first one
    // declared gets 0 and thereby becomes the menu level, so the main menu must be declared before
    // all other levels.
    level->LevelIndex = ScriptMgr().GetNbLevels() - 1;
    level->MenuLevel = level->LevelIndex == 0;
    return true;
}

bool AddMaterialLib() {
    LevelData_G* level = Level(1);
    MaterialLib library;
    if (!level) return false;
    // `Refuse` only logs here: a text that is too long is cut, and the library is added all the same.
    if (!library.FileName.StrCpy(Text(2))) Refuse("nom de material lib add trop long");
    if (!library.PathPrefix.StrCpy(Text(3))) Refuse("path de material lib add trop long");
    library.Key = Name(4);
    if (Has(5)) library.Value = Int(5);
    // Add answers with an index, so a negative number means that there was no room. The other Add
    // calls here are read in the same way.
    return level->MaterialLibs.Add(library) >= 0;
}

bool AddLevelRTC() {
    LevelData_G* level = Level(1);
    decltype(LevelData_G::SecondRtcName) second;
    // The second cutscene goes through a local variable and is tested before the first is written
    // into the level. If it doesn't fit, the level stays as it was.
    if (!level || !Copy(3, second) || !Copy(2, level->EntryRtcName)) return false;
    level->SecondRtcName = second;
    return true;
}

bool AddLevelMPEG() {
    LevelData_G* level = Level(1);
    return level && Copy(2, level->EntryMovieName);
}

bool AddRTC() {
    LevelRtc cutscene;
    // Any other mode word, whatever it says, leaves the default kind.
    if (Is(3, "INGAMEACTIVPLAYER")) cutscene.kind = LevelRtc::PlayerActive;
    if (Is(3, "INGAMEACTIVPLAYERRTCCAM")) cutscene.kind = LevelRtc::PlayerActiveOwnCamera;
    cutscene.CheckHandles = Is(4, "ASYNCCHECKHANDLES");
    cutscene.Shared = Is(1, "ALL");
    if (!Copy(2, cutscene.Name) || (Has(5) && !Copy(5, cutscene.Tune))) return false;

    // A cutscene of one level needs a known level in word 1. For ALL, no level is looked up.
    if (!cutscene.Shared) {
        LevelData_G* level = Level(1);
        return level && level->Rtcs.Add(cutscene) >= 0;
    }
    // Gives a copy to each level declared so far except the menu, so a line with ALL must come
    // after the AddLevel lines. The Shared mark lets MakeRTCBF build the archive once instead of
    // once per level.
    for (LevelData_G* level : ScriptMgr().GetLevels())
        if (!level->MenuLevel) level->Rtcs.Add(cutscene);
    return true;
}

bool AddMUSIC() {
    LevelData_G* level = Level(1);
    // An unknown level stops the line before the tune is registered.
    return level && level->MusicIds.Add(MusicMgr().AddMusicName(Text(2))) >= 0;
}

/// Reads a list such as "GC_WII". Adds up the values of its words, even if they have bits in common.
u32 ReadPlatforms(std::string_view list) {
    constexpr std::pair<std::string_view, u32> Known[] = {{"ALL", Platform::ALL}, {"PS2", Platform::PS2},
                                                          {"PC", Platform::PC},   {"MAC", Platform::MAC},
                                                          {"GC", Platform::GC},   {"WII", Platform::WII}};
    u32 mask = 0;
    // A word counts only at the start or after an underscore. In "GC_WII", GC is found at 0 and
    // WII at 3, and their values are added. Unknown words add nothing, so a list without known
    // words gives 0.
    for (size_t at = 0; at < list.size(); ++at)
        for (const auto& [word, bits] : Known)
            if ((at == 0 || list[at - 1] == '_') && list.substr(at).starts_with(word)) mask += bits;
    return mask;
}

/// Declares a mission of a level. Does nothing if the level already has the mission: an earlier line may have declared
/// it, and every level has the CHECK missions from the start.
bool AddMISSION() {
    LevelData_G* level = Level(1);
    // The linked level is checked before the mission is created, so a wrong name there can't leave
    // a mission behind without its link.
    if (!level || (Has(6) && !Level(6))) return false;
    const MissionId_G id = MissionId_G::FromName(Name(2));
    if (id.type == MISSION_TYPE::NONE) return RefuseUnknown("kind of mission", 2);
    if (level->Advancement.GetMission(id)) return true;
    MissionDef_G* mission = level->Advancement.AddMission(id, false);
    if (!mission) return false;
    // Each word that is left out keeps the value that the new mission came with.
    if (Has(3)) mission->PlatformMask = ReadPlatforms(Text(3));
    if (Has(4)) mission->DeclaredNumber = Rounded(Real(4));
    if (Has(5)) mission->PointsReward = Rounded(Real(5));
    if (Has(6)) mission->LinkedLevel = Level(6)->LevelIndex;
    return true;
}

bool AddCharacter() {
    decltype(CharsData_G::CharName) name;
    // The name is tested first, so one that doesn't fit adds no character.
    CharsData_G* character = Copy(1, name) ? ScriptMgr().AddCharacter() : nullptr;
    if (character) character->CharName = name;
    return character != nullptr;
}

// ---- Menus

bool AddMenuLine(DynArray_Z<LevelMenu_G>& menu, s32 mostCharacters) {
    LevelMenu_G line;
    if (!Level(2) || !Copy(1, line.Label) || !Copy(2, line.Level)) return false;
    s32 word = 3;
    // Reads characters until MISSION or the end of the line. In "label level A B MISSION m", A and
    // B fill slots 0 and 1, the loop stops at word 5, and the mission is read from word 6.
    for (s32 slot = 0; Has(word) && !Is(word, "MISSION"); ++slot, ++word) {
        // Logged once, for the first character too many. The rest are skipped but still counted as
        // words, so that a MISSION behind them is found.
        if (slot == mostCharacters) Refuse("more than %d characters", mostCharacters);
        if (slot < mostCharacters && !Copy(word, line.Characters[slot])) return false;
    }
    // A word is left here only if the loop stopped at MISSION.
    if (Has(word)) line.Mission = NamedMission(word + 1);
    return menu.Add(line) >= 0;
}

bool AddLevelMenu() { return AddMenuLine(MenuDefinitions().LevelMenus, LevelMenu_G::MaxCharacters); }
bool AddLevelDemoMenu() {
    constexpr s32 MostCharacters = 2;
    return AddMenuLine(MenuDefinitions().LevelDemoMenus, MostCharacters);
}

bool AddMpegMenu() {
    MovieMenu_G line;
    // Without a label, the movie's own name is shown.
    if (!Copy(1, line.Movie) || !Copy(Has(2) ? 2 : 1, line.Label)) return false;
    return MenuDefinitions().MpegMenus.Add(line) >= 0;
}

bool AddLangDefine() {
    // The position in this list is cast to LanguageEnum_Z, so the order must match that enum:
    // FRENCH is third and gives 2.
    constexpr const char* Codes[] = {"JAPANESE", "ENGLISH", "FRENCH", "SPANISH",
                                     "GERMAN",   "ITALIAN", "DUTCH",  "PORTUGUESE"};
    const auto found = std::ranges::find_if(Codes, [](const char* code) { return IsExactly(5, code); });
    // An unknown language gets -1. It is still accepted if word 1 gives a text for its name.
    const s32 code = found == std::end(Codes) ? -1 : s32(found - Codes), nameText = Int(1);
    if (code < 0 && nameText <= 0) return RefuseUnknown("language", 5); // menus couldn't name it
    auto& offered = MenuDefinitions().ArrayLang;
    // The disc's first language may be chosen when the disc doesn't offer the console's own.
    if (code >= 0) ValidLanguage(LanguageEnum_Z(code), offered.IsEmpty());
    // Added only after the call above, which asks whether the list is still empty to recognise the
    // first language.
    return offered.Add({nameText, Int(2), Int(3), Int(4), code}) >= 0;
}

bool AddIngameDiaLoG() {
    const s32 group = ScriptMgr().AddInGameDialog(Name(1), Real(2), Real(3), Real(4) > 0, Real(5), Real(6));
    // Each word after the six fixed ones is a further text for the same group.
    for (s32 word = 7; Has(word); ++word) ScriptMgr().AddTTDialog(group, Int(word));
    return group >= 0;
}

// ---- The rules of unlocking

bool UnlockNeed() { return UnlockEvents().AddUnlockEvent(*gData.Cons); }
// Like its neighbours, passes the whole console on, because UnlockEvents reads the words itself.
bool UnlockTT() { return UnlockEvents().AddUnlockTTInfos(*gData.Cons); }
bool UnlockRTC() { return UnlockEvents().AddUnlockRTCInfos(*gData.Cons); }
bool UnlockPlayMission() { return UnlockEvents().AddUnlockPlayMission(*gData.Cons); }

// The third text lists the words in the order in which the functions read them by number, so both
// must change together: "language" is word 5 of AddLangDefine.
constexpr GameCommand DefinitionCommands[] = {
    {"AddLevel", AddLevel, "name code built text", Exactly},
    {"AddMaterialLib", AddMaterialLib, "level library folder key [number]"},
    {"AddLevelRTC", AddLevelRTC, "level cutscene [second]"},
    {"AddLevelMPEG", AddLevelMPEG, "level movie"},
    {"AddRTC", AddRTC, "level cutscene mode check [tune]", Exactly},
    {"AddMUSIC", AddMUSIC, "level tune"},
    {"AddMISSION", AddMISSION, "level mission [platforms] [number] [points] [level]"},
    {"AddCharacter", AddCharacter, "class", Exactly},
    {"AddLevelMenu", AddLevelMenu, "label level [character] ..."},
    {"AddLevelDemoMenu", AddLevelDemoMenu, "label level character ..."},
    {"AddMpegMenu", AddMpegMenu, "movie [label]"},
    {"AddLangDefine", AddLangDefine, "name texts speech movies language", Exactly},
    {"AddIngameDiaLoG", AddIngameDiaLoG, "name probability cooldown urgent delay period [text] ..."},
    {"UnlockNeed", UnlockNeed, "kind target condition [word] [word] [word]"},
    {"UnlockTT", UnlockTT, "text kind target [mission]"},
    {"UnlockRTC", UnlockRTC, "cutscene kind target [mission]"},
    {"UnlockPlayMission", UnlockPlayMission, "MISSION level mission kind target [mission]"},
};

} // namespace

void RegisterDefinitionCommands() { AddGameCommands<DefinitionCommands>(); }
