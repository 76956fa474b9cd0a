/// The pool of world matrices.
#pragma once

#include "Memory_Z.h"

class Mat4x4Buffer_Z : public HeapObject_Z {
    // To build: the pool.
};
