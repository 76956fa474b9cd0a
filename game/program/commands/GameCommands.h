/// The commands by which scripts define the game, and by which its parts steer each other. Each family is a file of
/// this folder with one table:
///
///     constexpr GameCommand Commands[] = {{"AddMUSIC", AddMUSIC, "level tune"}};
///     void RegisterDefinitionCommands() { AddGameCommands<Commands>(); }
///
/// A function only runs when the line has all the words that its row needs; the log names what is too much. A command
/// that refuses a line says why in one line of the log, answers false and has changed nothing. What a definition can do
/// without is logged, too, and left out.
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
    /// Whether the running command has the words that this needs; the log says when it has too few or too many.
    bool TakesWords() const;
    bool Run() const { return TakesWords() && function(); }

    const char* name;
    Command_ZFunction function;
    /// The words behind the name: "[optional]", and "..." for any number of further ones.
    const char* arguments = "...";
    bool isExact = false; ///< a line with further words is refused
};

/// All the families, once at the start.
void RegisterUserCommand();
// These two only write down what they are told: the disc's builder lets them run, too.
void RegisterDefinitionCommands();
void RegisterGameModeCommands();

void RegisterLevelCommands();
void RegisterMissionCommands();
void RegisterProgressCommands();
void RegisterCutsceneCommands();
void RegisterScreenCommands();
void RegisterTuningCommands();
/// These and their page of the popup menu come with the script manager.
void RegisterCheatCommands();

void AddGameCommand(const GameCommand& row, Command_ZFunction run);
template <const auto& Table>
void AddGameCommands() {
    []<size_t... Row>(std::index_sequence<Row...>) {
        (AddGameCommand(Table[Row], [] { return Table[Row].Run(); }), ...);
    }
    (std::make_index_sequence<std::size(Table)>());
}
/// The rows of all tables that were added.
std::span<const GameCommand* const> GetGameCommands();

/// The words of the running command; word 0 is its name.
namespace Words {

inline s32 Count() { return gData.Cons->GetNbParam(); }
inline bool Has(s32 n) { return n < Count(); }
inline const char* Text(s32 n) { return gData.Cons->GetParamStr(n); }
/// Null beyond the last.
inline const char* TextIfAny(s32 n) { return Has(n) ? Text(n) : nullptr; }
String_Z<256> Upper(s32 n);
inline Name_Z Name(s32 n) { return Name_Z(Text(n)); }
/// In whichever case.
inline bool Is(s32 n, const char* keyword) { return !fstricmp(Text(n), keyword); }
inline bool IsExactly(s32 n, const char* keyword) { return !std::strcmp(Text(n), keyword); }
/// As the console read it: TRUE and On are 1.
inline f32 Value(s32 n) { return gData.Cons->GetParamFloat(n); }
/// As much of the word as is a number.
s32 Int(s32 n);
f32 Real(s32 n);

/// For the last place of a row.
constexpr bool Exactly = true;

/// Logs what is wrong with the line, and answers false.
bool Refuse(const char* why, ...) __attribute__((format(printf, 1, 2)));
inline bool RefuseUnknown(const char* what, s32 n) { return Refuse("there is no %s \"%s\"", what, Text(n)); }

// These refuse the line when the word names nothing, and answer null or false.
LevelData_G* Level(s32 n);
/// The one on the world of that name.
Game_Z* Game(s32 n);
/// By two words, its level and its name.
MissionDef_G* NamedMission(s32 n);
MissionDef_G* NumberedMission(s32 n);
/// The word must fit.
template <size_t N>
bool Copy(s32 n, String_Z<N>& out) {
    if (std::strlen(Text(n)) >= N) return Refuse("\"%s\" is longer than %zu characters", Text(n), N - 1);
    return out.StrCpy(Text(n));
}

} // namespace Words
