/// The paths through a level: points that are joined by arcs. A graph has one or more independent GraphLevel_Z; AStar_Z
/// finds routes through one of them. Loading checks all indices.
///
///     GraphLevel_Z* ways = graph->GetIndLevel(0);
///     ways->AllocUserWeights();                       // every step costs 1 until SetWeight says otherwise
///     GraphVertex_Z *from = ways->GetNearestNode(here), *to = ways->GetNearestNode(there);
#pragma once

#include "Object_Z.h"

/// The flags of a vertex; stored in data.
namespace VertexFlag {
enum : u32 {
    Closed = 0x1, ///< no route leads through it
};
}

struct GraphArc_Z {
    u32 A = 0, B = 0; ///< the vertices at its ends
};

class GraphVertex_Z {
public:
    using Relocatable_Z = void;
    static constexpr f32 Unreachable = 1e10f;

    const Vec3f& GetPos() const { return position; } ///< in the world
    s32 GetNeighborsCount() const { return neighbors.GetSize(); }
    /// The index of neighbour j in the level.
    u32 GetNeighbor(s32 j) const { return neighbors[j]; }

    /// What the step to neighbour j costs; the step back has its own weights. Each step has a base weight and a user
    /// weight, and a search uses one of the two. Both are 1 until SetWeight changes them.
    f32 GetWeight(s32 j, bool userWeights) const { return weights.IsEmpty() ? 1.0f : weights[SlotOf(j, userWeights)]; }
    /// Does nothing before the level's AllocUserWeights.
    void SetWeight(s32 j, bool userWeights, f32 weight);
    /// The distance from the start of the last search.
    f32 GetDistance() const { return distance; }

    bool IsClosed() const { return (flags & VertexFlag::Closed) != 0; }
    /// Opens or closes the vertex. Call the level's Reset afterwards: otherwise, the next search may reuse the old
    /// distances.
    void SetClosed(bool closed) { flags = closed ? flags | VertexFlag::Closed : flags & ~VertexFlag::Closed; }

private:
    friend class GraphLevel_Z;
    void Load(DataReader_Z& in, u32 nbVertices);
    s32 SlotOf(s32 j, bool userWeights) const { return userWeights ? neighbors.GetSize() + j : j; }

    u32 flags = 0, initialFlags = 0; ///< VertexFlag
    DynArray_Z<u32> neighbors;
    DynArray_Z<f32> weights; ///< the base weights of the steps to all neighbours, then their user weights
    Vec3f position = VEC3F_NULL;
    f32 distance = Unreachable;
    bool entered = false; ///< whether it has been in the open list
};

class GraphLevel_Z {
public:
    using Relocatable_Z = void;

    void Load(DataReader_Z& in);
    /// Replaces everything with this many new vertices and arcs, without a grid. False when there is no room.
    bool Init(u32 nbVertices, u32 nbArcs);
    /// Makes the next search compute its distances again.
    void Reset() { source = -1; }
    /// Undoes all calls of SetClosed: opens or closes each vertex as its initial flags say.
    void RestoreFlags();

    u32 GetNodeCount() const { return u32(vertices.GetSize()); }
    u32 GetEdgeCount() const { return u32(arcs.GetSize()); }
    /// Null beyond the last.
    GraphVertex_Z* GetIndNode(u32 i) { return i < GetNodeCount() ? &vertices[s32(i)] : nullptr; }
    const GraphArc_Z* GetIndEdge(u32 i) const { return i < GetEdgeCount() ? &arcs[s32(i)] : nullptr; }

    /// The vertices in the grid's cell of a position; null for an empty cell and outside the grid.
    const DynArray_Z<u32>* GetNearestNodes(const Vec3f& position) const;
    /// The open vertex nearest to a position: in the position's cell of the grid, or else in the whole level. If the
    /// cell has only one vertex, that one is the answer even when it is closed. The first vertex when all are closed;
    /// null when there are none.
    GraphVertex_Z* GetNearestNode(const Vec3f& position);

    /// Sets the base weight and the user weight of every step to 1. From then on, SetWeight can change them.
    void AllocUserWeights();
    /// Computes the distance from one vertex to every other. With the base weights, the next call for the same vertex
    /// reuses the distances.
    void UpdateDistanceFromNode(GraphVertex_Z* from, bool userWeights);

private:
    /// A cell of the grid that holds vertices.
    struct Bucket {
        using Relocatable_Z = void;
        u32 x, z;
        DynArray_Z<u32> vertices;
    };
    void LoadGrid(DataReader_Z& in);
    template <class Indices>
    GraphVertex_Z* FindNearestOpen(const Indices& indices, const Vec3f& position);

    DynArray_Z<GraphVertex_Z> vertices;
    DynArray_Z<GraphArc_Z> arcs;

    // Square cells on the ground plane.
    u32 gridSize = 0; ///< cells along each side
    Vec3f gridMin = VEC3F_NULL, gridMax = VEC3F_NULL;
    DynArray_Z<Bucket> buckets; ///< in the order of x, then z

    // The distances that the vertices hold.
    s32 source = -1; ///< index of the vertex from which they are measured; -1: none
    bool byUserWeights = false;
    DynArray_Z<GraphVertex_Z*> open; ///< room for all, so that a search allocates nothing
};

class Graph_Z : public Object_Z {
public:
    /// Creates one empty level.
    Graph_Z();

    void Load(DataReader_Z& in) override;
    /// Calls Reset and RestoreFlags of all levels.
    void Reset();

    u32 GetLevelCount() const { return u32(levels.GetSize()); }
    /// Null beyond the last.
    GraphLevel_Z* GetIndLevel(u32 i) { return i < GetLevelCount() ? &levels[s32(i)] : nullptr; }

private:
    DynArray_Z<GraphLevel_Z> levels;
};
