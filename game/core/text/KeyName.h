/// The names that are printed on the keyboard's keys, for the page of controls.
#pragma once

#include "String_Z.h"

/// The name of a key in that language. `key` is its name on an English keyboard: "Space", or letters such as "WASD". On
/// French keyboards, A and Q have changed places, and so have Z and W.
String_Z<16> GetKeyName(const char* key, s32 language, bool hasFrenchLetters);
