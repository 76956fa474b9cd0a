/// What the scripts of the disc declare, for all who name it. Every name is in upper case.
#pragma once

#include "SourceText.h"
#include <map>
#include <set>
#include <span>

enum class MISSION_TYPE : s32;

/// The game's own class behind each name that "CloneClass" has made; for a clone of a clone the first.
using Clones = std::map<std::string, std::string>;
/// A level and something of its own.
using OfLevel = std::pair<std::string, std::string>;

/// What the disc says in one language, by the numbers of the texts.
using Texts = std::map<s32, std::string>;

struct Declarations {
    Clones clones;
    std::string menu; ///< the first level, in which nobody plays
    std::set<std::string> levels, characters;
    std::set<OfLevel> cutscenes, missions;
    std::set<OfLevel> playedAlong; ///< cutscenes in which the hero goes on playing
    std::set<OfLevel> opened;      ///< missions that a rule or the main menu opens
    std::set<std::string> won;     ///< missions that a script wins; "" when it wins whichever is played
    std::set<std::string> entered; ///< levels into which more than doors leads
    std::set<s32> texts;
    std::set<s32> menuLabels; ///< the texts of them that name a line of the main menu
    std::map<s32, f32> parameters;
    std::map<std::string, std::string> buttons; ///< what texts call them, "STR_JUMP", and which they are
    std::map<s32, Texts> languages;             ///< by their numbers: trtext/tt01.gc has the first
    std::map<s32, Texts> borrowed;              ///< what each of them lacks: the lines of the first
    std::map<s32, Texts> unused;                ///< what the first lacks, so that nothing may name it

    /// `of` lists what levels have; "ALL" stands for each of them.
    static bool Has(const std::set<OfLevel>& of, const std::string& level, const std::string& name) {
        return of.contains({level, ToUpper(name)}) || of.contains({"ALL", ToUpper(name)});
    }
};

/// What a mission's name says; NONE, and a mistake of the line, when none can be called so.
MISSION_TYPE GetMissionType(const std::string& name, SourceLine& line);

/// The script of a language's texts, "tt04.gc".
std::string GetTextScript(s32 language);

/// One for each command: the lines without comments, cut at ';'.
std::vector<SourceLine> ReadCommands(const std::filesystem::path& script, Mistakes& mistakes);
/// The number of a script of texts, "tt04.gc"; 0 for any other.
s32 GetLanguageOf(const std::filesystem::path& script);
/// Every script and text in the folder and below it: what is called "*.tsc" or "*.gc". Nothing else goes on the disc.
std::vector<std::filesystem::path> ListScripts(const std::filesystem::path& folder);
/// A text in quotes, from the words into which its line was cut.
std::string JoinText(std::span<const std::string> words);
Declarations ReadDeclarations(const std::filesystem::path& scripts);
