/// Builds the disc from the texts in sample/.
#pragma once

#include "SourceText.h"

/// Answers the mistakes in the sources. If there are any, nothing is written. `notes`: things that look like mistakes,
/// although the disc is fine.
Mistakes BuildDisc(const std::filesystem::path& sample, const std::filesystem::path& disc,
                   std::vector<std::string>& notes);
