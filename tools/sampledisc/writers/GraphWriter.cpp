/*
 * Writes the places with their arcs and neighbours, then the arcs, the bounds and a grid that
 * finds places by x and z. Vertex searches all arcs for those that touch its place. Grid relies on
 * the margin that the conversion to ByteWriter puts around the places.
 */
#include "GraphWriter.h"
#include "Graph_Z.h"
#include <algorithm>
#include <map>

static ByteWriter Vertex(const GraphWriter& graph, u32 index) {
    ByteWriter arcs, neighbors;
    for (u32 i = 0; i < graph.arcs.size(); ++i) {
        const auto [a, b] = graph.arcs[i];
        if (a != index && b != index) continue;
        // Both lists grow together, so a neighbour has the same position as the arc that leads to
        // it.
        arcs.U32(i);
        neighbors.U32(a == index ? b : a);
    }
    const u32 flags = std::ranges::count(graph.closed, index) ? u32(VertexFlag::Closed) : 0;
    ByteWriter out;
    return out.U32(flags)
        .U8(u8(arcs.GetSize() / 4))
        .Append(arcs)
        .Append(neighbors)
        .S16(-1)
        .U32(flags)
        .V3(graph.places[index]);
}

static ByteWriter Grid(const GraphWriter& graph, const Vec3f& low, const Vec3f& high) {
    // Cells are square, so the longer side decides their size. The margin keeps this above 0 even
    // for a single place, and keeps the last cell index below gridSize.
    const f32 side = Max(high.x - low.x, high.z - low.z) / f32(graph.gridSize);
    std::map<u32, std::map<u32, ByteWriter>> rows;
    for (u32 i = 0; i < graph.places.size(); ++i) {
        const Vec3f cell = (graph.places[i] - low) / side;
        rows[TruncToU32(cell.x)][TruncToU32(cell.z)].U32(i);
    }
    // Flags for the rows come first, then flags for the cells of each used row, then the lists of
    // the used cells. The maps keep the lists in the order of the flags. For a 2 x 2 grid with
    // places at (0, 0, 0) and (1, 0, 1), the flags are 1 1, then 1 0 and 0 1.
    ByteWriter out, lists;
    for (u32 x = 0; x < graph.gridSize; ++x) out.U8(rows.contains(x));
    for (const auto& [x, row] : rows) {
        for (u32 z = 0; z < graph.gridSize; ++z) out.U8(row.contains(z));
        for (const auto& [z, list] : row) lists.U32(list.GetSize() / 4).Append(list);
    }
    return out.Append(lists);
}

GraphWriter::operator ByteWriter() const {
    constexpr Vec3f Margin = VEC3F_HALF;
    const u32 nbPlaces = u32(places.size()), nbArcs = u32(arcs.size());
    // Starting at a real place keeps the origin out of the bounds.
    Vec3f low = nbPlaces > 0 ? places[0] : VEC3F_NULL, high = low;
    for (const Vec3f& place : places) low = Min(low, place - Margin), high = Max(high, place + Margin);

    ByteWriter out;
    out.Zeros(4).U32(1).Zeros(4).U32(nbPlaces).U32(nbPlaces).U32(nbArcs).U32(nbArcs);
    if (nbPlaces > 0) {
        out.Zeros(4);
        for (u32 i = 0; i < nbPlaces; ++i) out.Append(Vertex(*this, i));
        out.Zeros(4);
    }
    out.U32(gridSize).Zeros(8);
    for (const auto& [a, b] : arcs) out.Zeros(8).U32(a).U32(b);
    out.Zeros(4).V3(low).V3(high).Zeros(4);
    if (nbPlaces > 0 && gridSize > 0) out.Append(Grid(*this, low, high));
    return out.Zeros(8);
}
