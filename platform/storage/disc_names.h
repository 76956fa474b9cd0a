/// The names behind the numbers in a disc's data, for readers of the log. A disc may have a list of them, NAMES.TXT:
/// each line has a number, a blank and the name.
#pragma once

#include "NumberTypes.h"

/// Null when the disc has no name for the number. The first call reads the list.
const char* nameOnDisc(u32 number);
