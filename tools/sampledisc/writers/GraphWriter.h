/// Writes a path graph of one level: places in the world, and which of them are joined.
///
///     GraphWriter ways{.places = {{0, 0, 0}, {1, 0, 0}, {1, 0, 1}}, .arcs = {{0, 1}, {1, 2}}};
///     attic.Add("Graph_Z", "ATTIC>PATHS", ObjectHeader{.name = "PATHS", .type = GRAPH_Z}, ways);
#pragma once

#include "ByteWriter.h"

struct GraphWriter {
    std::vector<Vec3f> places{};
    std::vector<std::pair<u32, u32>> arcs{};
    std::vector<u32> closed{}; ///< the indices of places through which no route leads
    u32 gridSize = 1;          ///< cells along each side of the square around the places; 0: no grid

    operator ByteWriter() const;
};
