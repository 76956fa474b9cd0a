/// A grid on the ground whose cells list the nodes that stand in them.
#pragma once

#include "Node_Z.h"

class SeadHandle_Z {
public:
    /// Enters the node by its world sphere, or moves it when its cells have changed.
    void Ref(Node_Z* node, GridPlace_Z& place) {}
    /// Takes the node out. Entries that are not the node's stay: its world may be gone and the place another's.
    void UnRef(Node_Z* node, GridPlace_Z& place) {}
    // To build: the grid.
};
