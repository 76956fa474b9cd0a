/// Makes the disc out of the texts in sample/.
#pragma once

#include "SourceText.h"

/// Answers what is wrong with the sources; then nothing was written. `notes`: what an author should know of a disc that
/// is fine.
Mistakes BuildDisc(const std::filesystem::path& sample, const std::filesystem::path& disc,
                   std::vector<std::string>& notes);
