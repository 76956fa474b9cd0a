/// What the scripts of the disc declare: levels, missions, texts and so on. The checks of all other sources look up
/// names here. Names are in upper case, except those of the game's own classes.
#pragma once

#include "SourceText.h"
#include <map>
#include <set>
#include <span>

enum class MISSION_TYPE : s32;

/// The game's own class for each name that "CloneClass" has made. For a clone of a clone, this is the class that the
/// first one was made from.
using Clones = std::map<std::string, std::string>;
/// A level, and the name of something in it.
using OfLevel = std::pair<std::string, std::string>;

/// The texts of one language, by their numbers.
using Texts = std::map<s32, std::string>;

struct Declarations {
    Clones clones;
    std::string menu; ///< the first level, which only shows the main menu
    std::set<std::string> levels, characters;
    std::set<OfLevel> missions;
    std::set<OfLevel> cutscenes;   ///< a cutscene that a script plays without an "AddRTC" line has "" as its level
    std::set<OfLevel> playedAlong; ///< cutscenes during which the player stays in control
    std::set<OfLevel> opened;      ///< missions that a script or the main menu can open
    std::set<std::string> won;     ///< missions that a script wins; "" stands for the current one
    std::set<std::string> entered; ///< levels that can be entered before they are open
    std::set<s32> texts;
    std::set<s32> menuLabels; ///< the numbers in `texts` that are lines of the menu's page "Extras"
    std::map<s32, f32> parameters;
    std::map<std::string, std::string> buttons; ///< the button for each name in texts, such as "STR_JUMP"
    std::map<s32, Texts> languages;             ///< by number; the texts of language 1 are in tt01.gc
    std::map<s32, Texts> borrowed;              ///< for each language, the texts that its script lacks: lines of the
                                                ///< first language's script
    std::map<s32, Texts> unused;                ///< texts that only translations have, so nothing may use them

    /// The game's own class for a model or a character of that name: the class that a "CloneClass" line gives it, or
    /// else the name itself.
    std::string GetClass(const std::string& name) const;
    /// Whether the set has that name for the level, or for "ALL", which stands for every level.
    static bool Has(const std::set<OfLevel>& of, const std::string& level, const std::string& name) {
        return of.contains({level, ToUpper(name)}) || of.contains({"ALL", ToUpper(name)});
    }
};

/// The type of a mission, from its name. If no mission can have that name, reports a mistake in the line and answers
/// NONE.
MISSION_TYPE GetMissionType(const std::string& name, SourceLine& line);

/// The name of the script with a language's texts, such as "tt04.gc".
std::string GetTextScript(s32 language);

/// The commands of a script, without comments. Several commands in a line are separated by ';'.
std::vector<SourceLine> ReadCommands(const std::filesystem::path& script, Mistakes& mistakes);
/// Finds scripts that end inside a comment between "/*" and "*/".
Mistakes FindOpenComments(const std::filesystem::path& scripts);
/// The language of a script's texts: 4 for "tt04.gc", 0 for a script with another kind of name.
s32 GetLanguageOf(const std::filesystem::path& script);
/// All scripts ("*.tsc" and "*.gc") in the folder and its sub-folders, except hidden ones. No other files are copied to
/// the disc.
std::vector<std::filesystem::path> ListScripts(const std::filesystem::path& folder);
/// Joins the words of a text, and removes all quotation marks.
std::string JoinText(std::span<const std::string> words);
Declarations ReadDeclarations(const std::filesystem::path& scripts);
