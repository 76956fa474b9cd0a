/// The commands with which scripts define the game, and with which the parts of the game control each other. Each
/// family of commands has a table in a file of this folder:
///
///     constexpr GameCommand Commands[] = {{"AddMUSIC", AddMUSIC, "level tune"}};
///     void RegisterDefinitionCommands() { AddGameCommands<Commands>(); }
///
/// A command's function only runs when the line has all the words that the command needs. When there are more than it
/// takes, the log says so.
/// A command that refuses a line logs the reason in one line and answers false. It has usually changed nothing by then.
/// But `Load` without a save, for example, has already put the hero back at the start of the level, and `PlayLevel`
/// with an unknown level has deleted the places where enemies come from.
/// Some definitions only log an unknown word, and leave it out.
#pragma once

#include "Console_Z.h"
#include "Globals_Z.h"
#include <string_view>
#include <utility>

class Game_Z;
class LevelData_G;
class MissionDef_G;

struct GameCommand {
    static constexpr s32 NoLimit = 255;

    s32 GetLeastArguments() const;
    s32 GetMostArguments() const;
    /// Whether the running line has the right number of words. The log says when there are too few or too many. Too
    /// many are only wrong if `isExact` is set.
    bool TakesWords() const;
    bool Run() const { return TakesWords() && function(); }

    const char* name;
    Command_ZFunction function;
    /// The words after the name: "[optional]", and "..." for any number of further words.
    const char* arguments = "...";
    bool isExact = false; ///< whether a line with too many words is refused
};

/// Registers all families except the cheats, once at the start.
void RegisterUserCommand();
// These two families only store what the line says, so the disc's builder runs them, too.
void RegisterDefinitionCommands();
void RegisterGameModeCommands();

void RegisterLevelCommands();
void RegisterMissionCommands();
void RegisterProgressCommands();
void RegisterCutsceneCommands();
void RegisterScreenCommands();
void RegisterTuningCommands();
/// The cheats and their page of the popup menu. The script manager registers them when it is created.
void RegisterCheatCommands();

void AddGameCommand(const GameCommand& row, Command_ZFunction run);
template <const auto& Table>
void AddGameCommands() {
    []<size_t... Row>(std::index_sequence<Row...>) {
        (AddGameCommand(Table[Row], [] { return Table[Row].Run(); }), ...);
    }
    (std::make_index_sequence<std::size(Table)>());
}
/// The rows of all tables that have been added.
std::span<const GameCommand* const> GetGameCommands();

/// The words of the running line. Word 0 is the command's name.
namespace Words {

inline s32 Count() { return gData.Cons->GetNbParam(); }
inline bool Has(s32 n) { return n < Count(); }
inline const char* Text(s32 n) { return gData.Cons->GetParamStr(n); }
/// Null when the line has no such word.
inline const char* TextIfAny(s32 n) { return Has(n) ? Text(n) : nullptr; }
String_Z<256> Upper(s32 n);
inline Name_Z Name(s32 n) { return Name_Z(Text(n)); }
/// Whether the word is that keyword, in upper or lower case.
inline bool Is(s32 n, const char* keyword) { return !fstricmp(Text(n), keyword); }
inline bool IsExactly(s32 n, const char* keyword) { return !std::strcmp(Text(n), keyword); }
/// The word as a number. TRUE and On count as 1.
inline f32 Value(s32 n) { return gData.Cons->GetParamFloat(n); }
/// The number at the beginning of the word.
s32 Int(s32 n);
f32 Real(s32 n);

/// Sets GameCommand::isExact in the tables of commands, where it is easier to read than `true`.
constexpr bool Exactly = true;

/// Logs what is wrong with the line, and answers false.
bool Refuse(const char* why, ...) __attribute__((format(printf, 1, 2)));
inline bool RefuseUnknown(const char* what, s32 n) { return Refuse("there is no %s \"%s\"", what, Text(n)); }

// Each of these finds the thing that word `n` of the command names. If there is none, it refuses the line, and answers
// null or false.
LevelData_G* Level(s32 n);
/// The game whose world has that name.
Game_Z* Game(s32 n);
/// Takes two words: the mission's level and its name.
MissionDef_G* NamedMission(s32 n);
MissionDef_G* NumberedMission(s32 n);
/// Copies the word; refuses one that is too long.
template <size_t N>
bool Copy(s32 n, String_Z<N>& out) {
    if (std::strlen(Text(n)) >= N) return Refuse("\"%s\" is longer than %zu characters", Text(n), N - 1);
    return out.StrCpy(Text(n));
}

} // namespace Words
