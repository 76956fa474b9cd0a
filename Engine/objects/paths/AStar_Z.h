/// Finds a route through one level of a graph: it computes all distances from the start, then walks back from the goal.
///
///     AStar_Z search(512);
///     search.Init(from);
///     search.GetPathFromNode(ways, from, to, 0, false);
///     for (const SearchNode_Z* step = search.GetResult(); step; step = step->GetParent()) ...
///
/// If the goal's distance is GraphVertex_Z::Unreachable after the search, there is no route. The chain then has only
/// the goal and the start.
/// The level stores the distances, so finish one search in it before you start the next.
#pragma once

#include "GraphSearch_Z.h"
#include <memory>

class AStar_Z : public GraphSearch_Z {
public:
    class NODE : public SearchNode_Z {
    public:
        const SearchNode_Z* GetParent() const override { return parent; }
        void SetParent(const SearchNode_Z* newParent) override { parent = newParent; }
        void Reset() override { *this = NODE(); }

    private:
        friend class AStar_Z;
        const SearchNode_Z* parent = nullptr;
        NODE* next = nullptr; ///< in the search's list
    };
    /// The most steps that a route can have. For a longer one, the chain has only the goal and the start.
    static constexpr s32 LongestRoute = 256;

    /// Makes a pool of `nbNodes` nodes. A route needs one for each of its vertices, and one more. With too few,
    /// GetResult answers null.
    explicit AStar_Z(u32 nbNodes);

    void Init(const GraphVertex_Z* from) override;
    void GetPathFromNode(GraphLevel_Z* level, GraphVertex_Z* from, GraphVertex_Z* to, f32 percent,
                         bool userWeights) override;
    void AcknowledgeCompletion() override;
    /// Takes the first node off the list; null when the list is empty.
    NODE* ReturnBestNode();

private:
    /// Null when the pool is used up.
    NODE* NewNode();
    /// Makes a node for the vertex. The list then contains only this node.
    void Enter(const GraphVertex_Z* vertex, const NODE* parent);

    std::unique_ptr<NODE[]> pool;
    u32 capacity;
    u32 used = 0;
    NODE* head = nullptr;    ///< comes before the first node of the list
    NODE* current = nullptr; ///< the last node that a search took off the list
};
