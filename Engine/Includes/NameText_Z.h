/// Turns names into text, for messages.
#pragma once

#include "Name_Z.h"

/// The text of a name, if the disc's list of names has it; otherwise its number. The fourth call after this one may
/// overwrite the text.
const char* NameText(const Name_Z& name);
