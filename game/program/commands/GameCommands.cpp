/*
 * Checks a running line against the argument text of its table row, and gives the command
 * functions helpers to read its words and to find levels, games and missions. Registration gives
 * the console one function per row, which calls `TakesWords` and then the row's own function. The
 * helpers read whatever line the console is running, so they are only useful inside a command. A
 * failed check or lookup goes through `Refuse`, which logs the reason and answers false, so
 * callers pass the failure on without logging again.
 */
#include "GameCommands.h"
#include "LevelData_G.h"
#include "Log_Z.h"
#include "ScriptExternals_G.h"
#include "ScriptManager_G.h"
#include "TextNumbers_G.h"
#include <algorithm>

namespace {

constexpr s32 MaxCommands = 256;
// Points into the tables themselves, so a table that is added must live as long as the program.
// Only the first `nbRows` entries are set.
constinit const GameCommand* rows[MaxCommands] = {};
constinit s32 nbRows = 0;

/// Commands of scripts that lay out menus. They do nothing, because all menus use the same plain box.
constexpr const char* MenuScriptWords[] = {"StartMENUDefinition",
                                           "MENUDialog",
                                           "MENUButton",
                                           "EndMENUDialog",
                                           "MENUButtonDesc",
                                           "MENUButtonPictDesc",
                                           "MENUButtonText",
                                           "MENUStyleTextScroll",
                                           "MENUButtonAlignVert",
                                           "MENUButtonBox",
                                           "MENUStyleBoxCoinScale",
                                           "MENUButtonAnimateCyclicTRUE",
                                           "MENUButtonBITmap",
                                           "MENUButtonSelectable",
                                           "MENUButtonHidden",
                                           "MENUButtonBLink",
                                           "MENUStyleText",
                                           "MENUStyleBox",
                                           "MENUStyleBITmapColor",
                                           "MENUStyleBITMAP",
                                           "MENUStyleBitmapDim",
                                           "MENUPlatform",
                                           "MENUUpdate",
                                           "MENUDEBug",
                                           "MENUSTyleTextStruct",
                                           "MENUStyleTextEqual",
                                           "MENUSurroundingBitMaps",
                                           "MENUButtonSurroundingBitmaps",
                                           "MenuButtonMAJ",
                                           "MENUStateAnimation",
                                           "MENUStyleCyclicAnimation",
                                           "MENUBoxAutoShrink",
                                           "EndMENURessourceParsing",
                                           "RemoveAllDialogs"};

/// Commands that do nothing, but must exist for the scripts and queued lines that use them. "VOID" makes the queue wait
/// for a frame.
constexpr const char* WithoutEffect[] = {"VOID",
                                         "LoadMap",
                                         "EndOfMission",
                                         "CompleteObjectif",
                                         "CAMDebug",
                                         "DebugMC",
                                         "DisplayFollowSplines",
                                         "DebugWeaponCamera",
                                         "KillHelicopter",
                                         "DisplaySurfaceBox",
                                         "DebugMenuBox",
                                         "SEEStartedMission",
                                         "SEERunningMission",
                                         "InfoMissions",
                                         "SeeEnemies",
                                         "NetConnect",
                                         "DebugItemMgr",
                                         "DebugNmyMgr"};

// Counts spaces and adds one, so argument texts need exactly one space between words and none at
// either end. "world class" gives 2, and the empty text gives 0.
s32 CountWords(std::string_view text) { return text.empty() ? 0 : s32(std::ranges::count(text, ' ')) + 1; }

} // namespace

s32 GameCommand::GetLeastArguments() const {
    const std::string_view text(arguments);
    // Each "[" marks a word that may be missing, and a final "..." was counted as a word though it
    // asks for none. "name number number computers [level] ..." has 6 words, less 1 and less 1, so
    // 4 are needed. The default "..." gives 0.
    return CountWords(text) - s32(std::ranges::count(text, '[')) - text.ends_with("...");
}

s32 GameCommand::GetMostArguments() const {
    // Optional words count here, so "mission [menu]" allows 2.
    return std::string_view(arguments).ends_with("...") ? NoLimit : CountWords(arguments);
}

bool GameCommand::TakesWords() const {
    // The console's count includes the command's name, which is word 0.
    const s32 given = Words::Count() - 1;
    if (given < GetLeastArguments()) return Words::Refuse("too few words for \"%s %s\"", name, arguments);
    if (given <= GetMostArguments()) return true;
    // The false from `Refuse` is dropped on purpose, because `isExact` decides. `PlayLevel` with
    // five words after its name is logged and refused, while `GotoDummyName` with two is logged
    // and still runs.
    Words::Refuse("too many words for \"%s %s\"", name, arguments);
    return !isExact;
}

void AddGameCommand(const GameCommand& row, Command_ZFunction run) {
    gData.Cons->AddCommand(row.name, run, row.arguments);
    // Rows are compared by address, so adding a table twice lists its rows once. When the list is
    // full, the console still knows the command, but `GetGameCommands` leaves it out.
    if (nbRows < MaxCommands && std::find(rows, rows + nbRows, &row) == rows + nbRows) rows[nbRows++] = &row;
}

// The span has the length of the moment, so one taken before more tables are added does not show
// their rows.
std::span<const GameCommand* const> GetGameCommands() { return {rows, size_t(nbRows)}; }

void RegisterUserCommand() {
    RegisterDefinitionCommands();
    RegisterGameModeCommands();
    RegisterLevelCommands();
    RegisterMissionCommands();
    RegisterCutsceneCommands();
    RegisterProgressCommands();
    RegisterScreenCommands();
    RegisterTuningCommands();

    // These words go straight to the console without a row. Their words are therefore not counted,
    // and `GetGameCommands` does not list them. They answer true, so the lines count as done.
    for (const char* name : MenuScriptWords) gData.Cons->AddCommand(name, [] { return true; });
    for (const char* name : WithoutEffect) gData.Cons->AddCommand(name, [] { return true; });
}

namespace Words {

// Works on a copy, so the console's word keeps its case. A pointer into the result is valid only
// as long as the result itself.
String_Z<256> Upper(s32 n) {
    String_Z<256> word(Text(n));
    UpperCase(word.Get());
    return word;
}

s32 Int(s32 n) { return IntIn(Text(n)); }

f32 Real(s32 n) { return RealIn(Text(n)); }

// Formats the reason first and then puts the command's name before it, as in: GotoDummyName: there
// is no node "x". The answer is false in every case, so that a command can refuse and return in
// one statement.
bool Refuse(const char* why, ...) {
    char text[256];
    va_list args;
    va_start(args, why);
    PrintText(text, sizeof text, why, args);
    va_end(args);
    LogLine("%s: %s", Text(0), text);
    return false;
}

LevelData_G* Level(s32 n) {
    LevelData_G* level = ScriptMgr().GetLevelData(Text(n));
    if (!level) RefuseUnknown("level", n);
    return level;
}

Game_Z* Game(s32 n) {
    Game_Z* game = FindGameOnWorld(Text(n));
    if (!game) RefuseUnknown("game on a world", n);
    return game;
}

MissionDef_G* NamedMission(s32 n) {
    // The level is looked up first so that the log names the word that is wrong. An unknown level
    // ends here, and only one line is logged.
    if (!Level(n)) return nullptr;
    MissionDef_G* mission = ScriptMgr().GetMission(Text(n), Text(n + 1));
    if (!mission) RefuseUnknown("mission", n + 1);
    return mission;
}

MissionDef_G* NumberedMission(s32 n) {
    MissionDef_G* mission = MissionDef_G::FromNumber(Int(n));
    if (!mission) RefuseUnknown("mission number", n);
    return mission;
}

} // namespace Words
