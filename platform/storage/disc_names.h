/// What the numbers in a disc's data are called. A disc may hold a list of them, for who reads the log: NAMES.TXT, with
/// a number, a blank and its name in each line.
#pragma once

#include "NumberTypes.h"

/// Null when the disc doesn't tell. The list is read when the first name is asked for.
const char* nameOnDisc(u32 number);
