/// Names for the words of a message.
#pragma once

#include "Name_Z.h"

/// The name as the disc's own list tells it, else its number. It lasts until the fourth call after.
const char* NameText(const Name_Z& name);
