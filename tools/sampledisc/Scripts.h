/// Checks the disc's scripts: whatever a command names must exist, and the name must be short enough for the command.
#pragma once

#include "Font.h"

/// The mistakes of "CloneClass" lines with an unknown class. If there are any, other mistakes in the sources may only
/// follow from them.
Mistakes FindUnknownClasses(const std::filesystem::path& folder, const Declarations& declared);

/// `folder`: the scripts that are copied to the disc. A character without an archive gets an empty one.
void CheckScripts(const std::filesystem::path& folder, const PaintedFont& font, DiscContents& disc, Mistakes& mistakes);
