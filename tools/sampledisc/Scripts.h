/// Checks the disc's scripts: whatever a command names must exist, and the name must be short enough for the command.
#pragma once

#include "Font.h"

// If these two find any mistakes, other mistakes in the sources may only follow from them.
Mistakes FindUnknownCommands(const std::filesystem::path& folder);
/// Finds lines "CloneClass" with an unknown class.
Mistakes FindUnknownClasses(const std::filesystem::path& folder, const Declarations& declared);

/// `folder`: the scripts that are copied to the disc. A character without an archive gets an empty one.
void CheckScripts(const std::filesystem::path& folder, const PaintedFont& font, DiscContents& disc, Mistakes& mistakes);
