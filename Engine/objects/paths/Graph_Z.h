/// The ways through a level, for whoever has to find one.
#pragma once

#include "Object_Z.h"

class Graph_Z : public Object_Z {
public:
    /// Opens what was closed.
    void Reset() {}
    // To build: the graph and the search.
};
