#include "AStar_Z.h"
#include "Graph_Z.h"
#include <algorithm>

/// The vertices from the goal back to the start, which isn't included.
using Route = StaticArray_Z<const GraphVertex_Z*, AStar_Z::LongestRoute>;

/// A route is built backwards, from the goal to the start. On a detour, a step may lead away from the start again, but
/// only by less than this. Distances are sums of weights.
constexpr f32 FarthestAstray = 2.0f;

/// Calls `visit(vertex, weight)` for every step that leads to `to`, in the order of the arcs.
template <class Visit>
static void ForEachStepTo(GraphLevel_Z& level, const GraphVertex_Z* to, bool userWeights, Visit visit) {
    for (u32 i = 0; const GraphArc_Z* arc = level.GetIndEdge(i); ++i) {
        const GraphVertex_Z *a = level.GetIndNode(arc->A), *b = level.GetIndNode(arc->B);
        if (a != to && b != to) continue;
        const GraphVertex_Z& other = a == to ? *b : *a;
        for (s32 j = 0; j < other.GetNeighborsCount(); ++j)
            if (level.GetIndNode(other.GetNeighbor(j)) == to) visit(other, other.GetWeight(j, userWeights));
    }
}

/// Completes a route that so far has only the goal: walks back along shorter and shorter distances, except on detours.
/// False when this doesn't lead to `from`.
static bool WalkBack(GraphLevel_Z& level, const GraphVertex_Z* from, f32 percent, bool userWeights, Route& route) {
    const GraphVertex_Z* here = route[0];
    if (here->GetDistance() == GraphVertex_Z::Unreachable) return false;
    f32 budget = here->GetDistance() * percent / 100.0f;
    f32 shortest = GraphVertex_Z::Unreachable; // the route through the next vertex must be shorter than this
    while (here != from) {
        const GraphVertex_Z *best = nullptr, *astray = nullptr;
        f32 detour = 0;
        ForEachStepTo(level, here, userWeights, [&](const GraphVertex_Z& before, f32 weight) {
            if (weight + before.GetDistance() < shortest) best = &before, shortest = weight + before.GetDistance();
            if (budget > 0 && !astray && before.GetDistance() < here->GetDistance() + FarthestAstray &&
                std::ranges::find(route, &before) == route.end()) {
                astray = &before;
                detour = weight - (here->GetDistance() - before.GetDistance());
            }
        });
        if (astray) {
            best = astray;
            shortest = GraphVertex_Z::Unreachable;
            budget -= detour;
        }
        if (!best || (best != from && route.Add(best) < 0)) return false;
        here = best;
    }
    return true;
}

AStar_Z::AStar_Z(u32 nbNodes) : pool(nbNodes > 0 ? new NODE[nbNodes] : nullptr), capacity(pool ? nbNodes : 0) {}

AStar_Z::NODE* AStar_Z::NewNode() {
    if (used == capacity) return nullptr;
    pool[used].Reset();
    return &pool[used++];
}

void AStar_Z::Enter(const GraphVertex_Z* vertex, const NODE* parent) {
    NODE* node = head ? NewNode() : nullptr;
    if (!node) return;
    node->SetVertex(vertex);
    node->SetParent(parent);
    head->next = node;
}

AStar_Z::NODE* AStar_Z::ReturnBestNode() {
    NODE* first = head ? head->next : nullptr;
    if (first) head->next = first->next;
    return first;
}

void AStar_Z::Init(const GraphVertex_Z* from) {
    GraphSearch_Z::Init(from);
    used = 0;
    head = NewNode();
    Enter(from, nullptr);
}

void AStar_Z::GetPathFromNode(GraphLevel_Z* level, GraphVertex_Z* from, GraphVertex_Z* to, f32 percent,
                              bool userWeights) {
    level->UpdateDistanceFromNode(from, userWeights);
    Route route;
    route.Add(to);
    const s32 length = WalkBack(*level, from, percent, userWeights, route) ? route.GetSize() : 1;
    for (s32 i = length; i-- > 0;) Enter(route[i], ReturnBestNode());
    current = ReturnBestNode();
    AcknowledgeCompletion();
}

void AStar_Z::AcknowledgeCompletion() {
    GraphSearch_Z::AcknowledgeCompletion();
    result = current;
}
