// The chapters of the story, briefings, party games and championships that the start-up script defines.
#include "GameCommands.h"
#include "LogicLevel_G.h"
#include "MenuDefinitions_G.h"
#include "ScriptManager_G.h"
#include <algorithm>

namespace {

using namespace Words;

/// The levels that the line names from word `word` on. Unknown ones are left out.
DynArray_Z<LevelData_G*> ReadLevels(s32 word) {
    // Keeps the order of the line and any repeated level. Each unknown name is logged by `Level`,
    // and reading goes on. When the line ends before `word`, the list is empty.
    DynArray_Z<LevelData_G*> levels;
    for (; Has(word); ++word)
        if (LevelData_G* level = Level(word)) levels.Add(level);
    return levels;
}

// ---- Party games

bool AddMultiGame() {
    // The levels start at word 5, after the computers in word 4, although they are stored before
    // that number. A negative answer from `Add` counts as failure.
    return MenuDefinitions().MultiGames.Add({Name(1), {Int(2), Int(3)}, ReadLevels(5), Int(4)}) >= 0;
}

// Leaves the list of games empty for the caller to fill.
Championship ReadChampionship() { return {Name(1), {Int(2), Int(3), Int(4)}, {}}; }

bool AddChampionShip() {
    Championship championship = ReadChampionship();
    // The games are stored by name without being looked up, so a wrong name is not reported here.
    for (s32 word = 5; Has(word); ++word) championship.Games.Add(Name(word));
    return MenuDefinitions().Championships.Add(championship) >= 0;
}

bool AddComboChampionship() {
    constexpr s32 MostGames = 1000; // each such line could double the list of the one before
    Championship all = ReadChampionship();
    // Takes the games of all championships stored so far, including earlier combinations, and
    // keeps duplicates. After two championships with 3 and 4 games, this line makes one of 7, and
    // a second such line one of 14.
    for (const Championship& earlier : MenuDefinitions().Championships) {
        // Tested before copying, so a total of exactly 1000 is still accepted. A refusal drops
        // only the local list.
        if (all.Games.GetSize() + earlier.Games.GetSize() > MostGames)
            return Refuse("the championships before it have more than %d games", MostGames);
        for (const Name_Z& game : earlier.Games) all.Games.Add(game);
    }
    // Added after the loop, so the list does not grow while it is being read and the new
    // championship does not include itself.
    return MenuDefinitions().Championships.Add(all) >= 0;
}

bool AddBriefingINFOS() {
    // A number above 0 in word 2 means that the line gives a number and a picture. Otherwise,
    // words 3 and 4 name a mission.
    const bool namesMission = Int(2) <= 0;
    MissionDef_G* mission = namesMission ? NamedMission(3) : nullptr;
    // Checked before the brief is created, so that a wrong mission name does not leave an empty
    // brief behind.
    if (namesMission && !mission) return false;
    // Several lines can fill the same brief: the first creates it, and later ones find it by name
    // and set only their own part.
    if (!MenuDefinitions().GetBriefFromName(Name(1)) &&
        MenuDefinitions().BriefData.Add({.Name = Name(1), .Picture = {}}) < 0)
        return false;

    Brief& brief = *MenuDefinitions().GetBriefFromName(Name(1));
    if (namesMission) {
        (Is(2, "WON") ? brief.MissionToWin : brief.OtherMission) = mission;
    } else {
        brief.Number = Int(2);
        brief.Picture = Name(3);
    }
    return true;
}

// ---- Chapters

/// The chapter that word 1 names.
LogicLevel_G* Chapter() {
    LogicLevel_G* chapter = ScriptMgr().GetLogicLevel(Name(1));
    if (!chapter) RefuseUnknown("logic level", 1);
    return chapter;
}

bool AddLogicLevel() {
    // The table row for this command accepts any number of words, so the minimum is checked here.
    // With only a name and a number, the chapter gets an empty list of levels.
    if (!Has(2)) return Refuse("Bad AddLogicLevelCommand");
    LogicLevel_G* chapter = ScriptMgr().AddLogicLevel();
    if (!chapter) return false;
    chapter->Name = Name(1);
    chapter->Number = Int(2);
    chapter->LevelList = ReadLevels(3);
    return true;
}

bool ADDLogicMission() {
    constexpr const char* Types[] = {"TUTORIAL", "PREHEIST", "HEIST", "CHASE", "SLIDE", "COOKING", "WII", "DREAM"};
    LogicLevel_G* chapter = Chapter();
    // The mission is only looked up when the chapter exists, so a bad line logs one reason.
    MissionDef_G* mission = chapter ? NamedMission(3) : nullptr;
    if (!mission) return false;
    const auto type = std::ranges::find_if(Types, [](const char* word) { return Is(2, word); });
    if (type == std::end(Types)) return RefuseUnknown("logic type", 2);
    // The position in `Types` becomes the enum value, counted from 1: "HEIST" is at index 2 and
    // gives 3. The order of the words must therefore match `LOGICMISSIONTYPE`.
    return chapter->LogicMissions.Add({LOGICMISSIONTYPE(type - Types + 1), mission, Int(5)}) >= 0;
}

bool ADDLogicEndMission() {
    LogicLevel_G* chapter = Chapter();
    if (!chapter) return false;
    MissionDef_G* mission = ScriptMgr().GetMission(Text(2), Text(3));
    if (!mission) return Refuse("Bad ADDLogicEndMission: there is no mission %s %s", Text(2), Text(3));
    chapter->EndMission = mission;
    return true;
}

bool ADDLogicOpeningMission() {
    LogicLevel_G* chapter = Chapter();
    MissionDef_G* mission = chapter ? NamedMission(2) : nullptr;
    if (mission) chapter->OpeningMission = mission;
    return mission != nullptr;
}

// `TakesWords` counts words by spaces, so alternatives such as "number|WON" count as one.
// `AddBriefingINFOS` thus takes 3 or 4 words: a picture needs one word, a mission two.
constexpr GameCommand GameModeCommands[] = {
    {"AddMultiGame", AddMultiGame, "name number number computers [level] ..."},
    {"AddChampionShip", AddChampionShip, "name number number number [game] ..."},
    {"AddComboChampionship", AddComboChampionship, "name number number number"},
    {"AddBriefingINFOS", AddBriefingINFOS, "brief number|WON picture|level [mission]"},
    {"AddLogicLevel", AddLogicLevel},
    {"ADDLogicMission", ADDLogicMission, "chapter type level mission number"},
    {"ADDLogicEndMission", ADDLogicEndMission, "chapter [level] [mission]"},
    {"ADDLogicOpeningMission", ADDLogicOpeningMission, "chapter level mission"},
};

} // namespace

void RegisterGameModeCommands() { AddGameCommands<GameModeCommands>(); }
