/// What is printed on the keyboard's keys. Hints and the page of controls call them alike.
#pragma once

#include "String_Z.h"

/// In that language, by what an English keyboard has there: "Space", or letters such as "WASD". On French ones A and Z
/// have changed places with Q and W.
String_Z<16> GetKeyName(const char* key, s32 language, bool hasFrenchLetters);
