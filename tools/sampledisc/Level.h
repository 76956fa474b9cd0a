/// Reads a level's scene: a line for each node, those of its sons below it and farther in.
///
///     level ATTIC
///     light SUN towards 0.4 0.9 -0.3
///       node SUB_ROOT
///         box BOX at 1 0.2 1 size 0.4 0.4 0.4 picture CARD
#pragma once

#include "Picture.h"

/// Adds the archive WORLD/<level>.DGC; its nodes are called "ATTIC>BOX", and everything hangs below a node ROOT.
/// Answers the name of the level.
std::string AddLevel(const std::filesystem::path& scene, const Pictures& pictures, DiscContents& disc,
                     Mistakes& mistakes);
