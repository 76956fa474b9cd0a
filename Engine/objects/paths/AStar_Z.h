/// Finds a route through one level of a graph: it measures all distances from the start, then walks back from the goal.
///
///     AStar_Z search(512);
///     search.Init(from);
///     search.GetPathFromNode(ways, from, to, 0, false);
///     for (const SearchNode_Z* step = search.GetResult(); step; step = step->GetParent()) ...
///
/// Without a route the chain is the goal and the start, as if they were neighbours: the goal's distance tells. A pool
/// that is too small gives no chain. The distances stand in the level, so its searches run one after the other.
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
    static constexpr s32 LongestRoute = 256; ///< vertices; a longer one counts as none

    /// A route needs a node for each of its vertices, and one more.
    explicit AStar_Z(u32 nbNodes);

    void Init(const GraphVertex_Z* from) override;
    void GetPathFromNode(GraphLevel_Z* level, GraphVertex_Z* from, GraphVertex_Z* to, f32 percent,
                         bool userWeights) override;
    void AcknowledgeCompletion() override;
    /// Takes the first node off the list; null when it is empty.
    NODE* ReturnBestNode();

private:
    /// Null when the pool is used up.
    NODE* NewNode();
    /// It becomes the only one of the list.
    void Enter(const GraphVertex_Z* vertex, const NODE* parent);

    std::unique_ptr<NODE[]> pool;
    u32 capacity;
    u32 used = 0;
    NODE* head = nullptr;    ///< stands before the first of the list
    NODE* current = nullptr; ///< the last that a search took off it
};
