/// One loaded level scene: its tree of nodes and the grids that find them.
#pragma once

#include "SeadHandle_Z.h"

class World_Z : public ResourceObject_Z {
public:
    SeadHandle_Z& GetDrawGrid() { return drawGrid; }
    SeadHandle_Z& GetCollisionGrid() { return collisionGrid; }
    /// The node leaves the world's lists and loses its animation.
    void UnRef(const Node_ZHdl& node) {}
    // To build: the world.

private:
    SeadHandle_Z drawGrid;
    SeadHandle_Z collisionGrid;
};
using World_ZHdl = Handle_Z<World_Z>;
