/// A character that can be played. Its name is also that of its class, its archive and its library.
#pragma once

#include "BaseObject_Z.h"

class CharsData_G : public BaseObject_Z {
public:
    String_Z<12> CharName;
};
