/// The interface of all searches for a route through a graph. The answer is a chain of nodes from the goal back to the
/// start.
#pragma once

#include "Memory_Z.h"

class GraphLevel_Z;
class GraphVertex_Z;

class SearchNode_Z : public HeapObject_Z {
public:
    virtual ~SearchNode_Z() = default;

    /// The node before this one on the route from the start; null for the start.
    virtual const SearchNode_Z* GetParent() const { return nullptr; }
    virtual void SetParent(const SearchNode_Z* parent) {}
    virtual void Reset() { vertex = nullptr; }

    const GraphVertex_Z* GetVertex() const { return vertex; }
    void SetVertex(const GraphVertex_Z* newVertex) { vertex = newVertex; }

private:
    const GraphVertex_Z* vertex = nullptr;
};

class GraphSearch_Z : public HeapObject_Z {
public:
    virtual ~GraphSearch_Z() = default;

    /// Call it before each search.
    virtual void Init(const GraphVertex_Z* from) {
        result = nullptr;
        busy = true;
    }
    /// Finds a route. With a `percent` above 0, the route makes detours, until it is about that much longer than the
    /// shortest one.
    virtual void GetPathFromNode(GraphLevel_Z* level, GraphVertex_Z* from, GraphVertex_Z* to, f32 percent,
                                 bool userWeights) {}
    virtual void AcknowledgeCompletion() { busy = false; }

    bool IsBusy() const { return busy; }
    /// The goal's node, where the chain begins; null before a search. It is valid until the next Init.
    const SearchNode_Z* GetResult() const { return result; }

protected:
    const SearchNode_Z* result = nullptr;
    bool busy = false;
};
