/// Checks the disc's scripts: whatever a command names has to be there, and short enough for the command.
#pragma once

#include "Font.h"

/// Of the lines "CloneClass": what else is wrong with the sources may follow from them.
Mistakes FindUnknownClasses(const std::filesystem::path& folder, const Declarations& declared);

/// `folder`: the scripts as they are copied to the disc. Characters whose archive nobody makes yet get an empty one.
void CheckScripts(const std::filesystem::path& folder, const PaintedFont& font, DiscContents& disc, Mistakes& mistakes);
