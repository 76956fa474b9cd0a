/// Checks the disc's scripts: what most commands name must exist, and the name must be short enough for the command.
#pragma once

#include "Font.h"

// Call these three first. If they find mistakes, report only those, because they may be the cause of many others.
Mistakes FindUnknownCommands(const std::filesystem::path& folder);
/// Finds "CloneClass" lines with an unknown class.
Mistakes FindUnknownClasses(const std::filesystem::path& folder, const Declarations& declared);
/// Finds "AddMISSION" lines without a level, or with a name that no mission can have.
Mistakes FindUnknownMissions(const std::filesystem::path& folder);

/// Checks the scripts in `folder`, which are copied to the disc. A character without an archive gets an empty one.
void CheckScripts(const std::filesystem::path& folder, const PaintedFont& font, DiscContents& disc, Mistakes& mistakes);
