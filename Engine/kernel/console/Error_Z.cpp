/*
 * Formats the text on construction and passes it to PopErrorString on destruction.
 */
#include "Error_Z.h"
#include "Console_Z.h"

Error_Z::Error_Z(const char* from) {
    if (from && *from) text.Sprintf(" From %s", from);
}

Error_Z::~Error_Z() { Console_Z::PopErrorString("%s", text.Get()); }
