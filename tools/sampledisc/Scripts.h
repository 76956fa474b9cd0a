/// Checks the names in the disc's scripts: whatever a command makes the program open or look for has to be there, and
/// short enough for the command.
#pragma once

#include "DiscContents.h"

/// `folder`: the scripts as they are copied to the disc. Characters whose archive nobody makes yet get an empty one.
void CheckScripts(const std::filesystem::path& folder, DiscContents& disc, Mistakes& mistakes);
