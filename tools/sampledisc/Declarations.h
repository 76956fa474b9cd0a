/// What the scripts of the disc declare, for all who name it. Every name is in upper case.
#pragma once

#include "SourceText.h"
#include <map>
#include <set>

/// The game's own class behind each name that "CloneClass" has made; for a clone of a clone the first.
using Clones = std::map<std::string, std::string>;
/// A level and something of its own.
using OfLevel = std::pair<std::string, std::string>;

struct Declarations {
    Clones clones;
    std::string menu; ///< the first level, in which nobody plays
    std::set<std::string> levels, characters;
    std::set<OfLevel> cutscenes, missions;
    std::set<OfLevel> opened; ///< missions that a rule or the main menu opens
    std::set<s32> texts;
};

/// One for each command: the lines without comments, cut at ';'.
std::vector<SourceLine> ReadCommands(const std::filesystem::path& script, Mistakes& mistakes);
/// Every script and text in the folder.
std::vector<std::filesystem::path> ListScripts(const std::filesystem::path& folder);
Declarations ReadDeclarations(const std::filesystem::path& scripts);
