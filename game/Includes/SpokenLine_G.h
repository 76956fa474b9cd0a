/// What the bank of spoken lines calls the one that goes with a text.
#pragma once

#include "String_Z.h"

inline String_Z<24> SpokenLine(s32 text) {
    String_Z<24> name;
    name.Sprintf("TT %d", text);
    return name;
}
