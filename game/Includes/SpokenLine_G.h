/// The name of the recording of a spoken text.
#pragma once

#include "String_Z.h"

inline String_Z<24> SpokenLine(s32 text) {
    String_Z<24> name;
    name.Sprintf("TT %d", text);
    return name;
}
