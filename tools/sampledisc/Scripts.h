/// Checks the names in the disc's scripts: whatever a command makes the program open or look for has to be there, and
/// short enough for the command.
#pragma once

#include "DiscContents.h"

/// From each name that the start-up script clones to the game's class at the root of it.
using Clones = std::map<std::string, std::string>;
Clones ReadClones(const std::filesystem::path& folder);

/// `folder`: the scripts as they are copied to the disc. Characters whose archive nobody makes yet get an empty one.
void CheckScripts(const std::filesystem::path& folder, DiscContents& disc, Mistakes& mistakes);
