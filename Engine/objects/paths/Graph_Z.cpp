#include "Graph_Z.h"
#include <algorithm>
#include <ranges>

constexpr u32 SmallestVertex = 23, ArcFileSize = 16, SmallestLevel = 64; ///< bytes in the file

// ---- Loading

static u32 ReadIndex(DataReader_Z& in, u32 count) {
    const u32 index = in.U32();
    if (index >= count) in.Fail("a graph names a vertex that isn't there");
    return index;
}

/// flags, number of neighbours (8 bits), an arc for each, a vertex for each, tag (16 bits), initial flags, position
void GraphVertex_Z::Load(DataReader_Z& in, u32 nbVertices) {
    flags = in.U32();
    if (!neighbors.SetSize(in.U8())) in.FailForRoom();
    in.Skip(4 * u32(neighbors.GetSize()));
    for (u32& neighbor : neighbors) neighbor = ReadIndex(in, nbVertices);
    in.Skip(2);
    initialFlags = in.U32();
    position = in.V3();
}

/// number of vertices, an unused word, number of arcs, an unused word
/// if there are vertices: an unused word, the vertices, an unused word
/// size of the grid, two unused words
/// arcs: two unused words, two vertices
/// an unused word, lowest and highest corner of the grid, an unused word
/// if there are vertices, and the size of the grid isn't 0: the grid
/// an unused word
void GraphLevel_Z::Load(DataReader_Z& in) {
    const u32 nbVertices = u32(in.Count(SmallestVertex));
    in.Skip(4);
    const u32 nbArcs = u32(in.Count(ArcFileSize));
    in.Skip(4);
    if (!Init(nbVertices, nbArcs)) return in.FailForRoom();
    if (nbVertices > 0) {
        in.Skip(4);
        for (GraphVertex_Z& vertex : vertices) vertex.Load(in, nbVertices);
        in.Skip(4);
    }
    gridSize = in.U32();
    in.Skip(8);
    for (GraphArc_Z& arc : arcs) {
        in.Skip(8);
        arc = {ReadIndex(in, nbVertices), ReadIndex(in, nbVertices)};
    }
    in.Skip(4);
    gridMin = in.V3();
    gridMax = in.V3();
    in.Skip(4);
    if (nbVertices > 0 && gridSize > 0) LoadGrid(in);
    in.Skip(4);
}

/// a byte for each row: whether the row is stored
/// for each stored row, a byte for each cell: whether the cell has a list
/// the lists of vertices
void GraphLevel_Z::LoadGrid(DataReader_Z& in) {
    const u8* hasRow = in.View(gridSize);
    for (u32 x = 0; x < gridSize && !in.IsFailed(); ++x) {
        const u8* hasCell = hasRow[x] ? in.View(gridSize) : nullptr;
        for (u32 z = 0; hasCell && z < gridSize; ++z)
            if (hasCell[z] && buckets.Add({x, z, {}}) < 0) return in.FailForRoom();
    }
    for (Bucket& bucket : buckets)
        LoadArray(in, bucket.vertices, 4, [&](DataReader_Z&) { return ReadIndex(in, GetNodeCount()); });
}

bool GraphLevel_Z::Init(u32 nbVertices, u32 nbArcs) {
    *this = GraphLevel_Z();
    if (vertices.SetSize(s32(nbVertices)) && open.SetSize(s32(nbVertices)) && arcs.SetSize(s32(nbArcs))) return true;
    *this = GraphLevel_Z();
    return false;
}

Graph_Z::Graph_Z() {
    geometryType = GRAPH_Z;
    levels.SetSize(1);
}

/// an unused word, number of levels, an unused word, the levels, an unused word
void Graph_Z::Load(DataReader_Z& in) {
    in.Skip(4);
    LoadSize(in, levels, SmallestLevel);
    in.Skip(4);
    for (GraphLevel_Z& level : levels) level.Load(in);
    in.Skip(4);
    if (!in.IsFailed()) return;
    levels.Flush();
    levels.SetSize(1);
}

void Graph_Z::Reset() {
    for (GraphLevel_Z& level : levels) {
        level.Reset();
        level.RestoreFlags();
    }
}

void GraphLevel_Z::RestoreFlags() {
    for (GraphVertex_Z& vertex : vertices) vertex.flags = vertex.initialFlags;
}

// ---- Finding a vertex

const DynArray_Z<u32>* GraphLevel_Z::GetNearestNodes(const Vec3f& position) const {
    if (buckets.IsEmpty()) return nullptr;
    const f32 cells = f32(gridSize), side = Max((gridMax.x - gridMin.x) / cells, (gridMax.z - gridMin.z) / cells);
    const f32 x = (position.x - gridMin.x) / side, z = (position.z - gridMin.z) / side;
    if (!(x >= 0 && x < cells && z >= 0 && z < cells)) return nullptr;

    const auto cellOf = [](const Bucket& bucket) { return std::pair(bucket.x, bucket.z); };
    const std::pair cell(TruncToU32(x), TruncToU32(z));
    const Bucket* found = std::ranges::lower_bound(buckets, cell, {}, cellOf);
    return found != buckets.end() && cellOf(*found) == cell && !found->vertices.IsEmpty() ? &found->vertices : nullptr;
}

template <class Indices>
GraphVertex_Z* GraphLevel_Z::FindNearestOpen(const Indices& indices, const Vec3f& position) {
    GraphVertex_Z* nearest = nullptr;
    f32 best = 1e11f; // squared
    for (const u32 i : indices) {
        GraphVertex_Z& vertex = vertices[s32(i)];
        const f32 distance2 = (vertex.position - position).GetNorm2();
        if (!vertex.IsClosed() && distance2 < best) nearest = &vertex, best = distance2;
    }
    return nearest;
}

GraphVertex_Z* GraphLevel_Z::GetNearestNode(const Vec3f& position) {
    if (const DynArray_Z<u32>* cell = GetNearestNodes(position)) {
        if (cell->GetSize() == 1) return GetIndNode((*cell)[0]);
        if (GraphVertex_Z* nearest = FindNearestOpen(*cell, position)) return nearest;
    }
    GraphVertex_Z* nearest = FindNearestOpen(std::views::iota(0u, GetNodeCount()), position);
    return nearest ? nearest : GetIndNode(0);
}

// ---- Weights and distances

void GraphVertex_Z::SetWeight(s32 j, bool userWeights, f32 weight) {
    if (!weights.IsEmpty()) weights[SlotOf(j, userWeights)] = weight;
}

void GraphLevel_Z::AllocUserWeights() {
    for (GraphVertex_Z& vertex : vertices) {
        vertex.weights.SetSize(2 * vertex.GetNeighborsCount());
        std::ranges::fill(vertex.weights, 1.0f);
    }
}

void GraphLevel_Z::UpdateDistanceFromNode(GraphVertex_Z* from, bool userWeights) {
    const s32 index = s32(from - vertices.begin());
    if (index == source && !userWeights && !byUserWeights) return;
    source = index;
    byUserWeights = userWeights;

    // Closed vertices get the distance -1. No route is shorter than that, so none leads into them.
    for (GraphVertex_Z& vertex : vertices) {
        vertex.distance = vertex.IsClosed() ? -1.0f : GraphVertex_Z::Unreachable;
        vertex.entered = false;
    }
    from->distance = 0;
    from->entered = true;
    open[0] = from;

    // Takes the nearest vertex off the open list: its distance is final. Then offers its neighbours the route through
    // it.
    for (s32 nbOpen = 1; nbOpen > 0;) {
        GraphVertex_Z** nearest =
            std::ranges::min_element(open.begin(), open.begin() + nbOpen, {}, &GraphVertex_Z::distance);
        const GraphVertex_Z& settled = *std::exchange(*nearest, open[--nbOpen]);
        for (s32 j = 0; j < settled.GetNeighborsCount(); ++j) {
            GraphVertex_Z& next = vertices[s32(settled.neighbors[j])];
            const f32 distance = settled.distance + settled.GetWeight(j, userWeights);
            if (!(next.distance > distance)) continue;
            next.distance = distance;
            if (!std::exchange(next.entered, true)) open[nbOpen++] = &next;
        }
    }
    for (GraphVertex_Z& vertex : vertices)
        if (vertex.IsClosed()) vertex.distance = GraphVertex_Z::Unreachable;
}
