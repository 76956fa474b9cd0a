/// Builds the disc from the texts in sample/.
#pragma once

#include "SourceText.h"

/// Answers the mistakes in the sources, and the files that couldn't be written. A mistake in the sources leaves the old
/// disc as it is. `notes`: things that look like mistakes, although the disc is fine.
Mistakes BuildDisc(const std::filesystem::path& sample, const std::filesystem::path& disc,
                   std::vector<std::string>& notes);
