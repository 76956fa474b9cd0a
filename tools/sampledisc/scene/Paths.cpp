#include "Exact_Z.h"
#include "GraphWriter.h"
#include "SceneWords.h"
#include "SplineWriter.h"
#include <algorithm>

/// A horizontal ring around the node, which begins at +X and goes towards +Z.
static std::vector<Vec3f> Ring(f32 radius) {
    constexpr s32 Corners = 8;
    std::vector<Vec3f> ring;
    for (s32 i = 0; i < Corners; ++i) {
        const f32 angle = FullTurn * f32(i) / Corners;
        ring.emplace_back(radius * ExactCos(angle), 0, radius * ExactSin(angle));
    }
    return ring;
}

/// from x y z to x y z to ... [closed], or ring RADIUS; [sags DEPTH]: a smooth curve, relative to the node
SplineWriter ReadCurve(Scene& scene, SourceLine& line, SceneNode& node, const std::function<bool()>& takeMore) {
    SplineWriter spline;
    scene.ReadWords(line, node, [&] {
        if (line.Take(spline.through.empty() ? "from" : "to"))
            spline.through.push_back(line.Place());
        else if (spline.through.empty() && line.Take("ring"))
            spline = {Ring(line.Number("the radius", 0.01f, Scene::MaxSize)), true, spline.sag};
        else if (line.Take("sags"))
            spline.sag = line.Number("the depth", 0, Scene::MaxSize);
        else if (line.Take("closed"))
            spline.closed = true;
        else
            return takeMore();
        return true;
    });
    if (spline.through.size() < (spline.closed ? 3 : 2)) return line.Fail(node.name + " has too few points"), spline;
    const ObjectHeader header = spline.Header(node.name);
    if (header.halfExtents == VEC3F_NULL) return line.Fail(node.name + " has no length"), spline;
    node.record.object = scene.IdOf(node.name + "_OBJECT");
    node.record.objectSphere = {header.centre, header.halfExtents.GetNorm()};
    scene.Add("Spline_Z", node.record.object, header, spline);
    return spline;
}

void ReadSpline(Scene& scene, SourceLine& line, SceneNode& node) {
    ReadCurve(scene, line, node, [] { return false; });
}

/// The index of the place in the graph. Adds the place if it isn't there yet.
static u32 FindPlace(GraphWriter& graph, const Vec3f& place) {
    const auto found = std::ranges::find(graph.places, place);
    if (found != graph.places.end()) return u32(found - graph.places.begin());
    graph.places.push_back(place);
    return u32(graph.places.size() - 1);
}

/// from x y z to x y z to ... from ...: paths to walk on, relative to the node. They meet where they share a point.
void ReadWays(Scene& scene, SourceLine& line, SceneNode& node) {
    GraphWriter graph;
    u32 last = 0;
    scene.ReadWords(line, node, [&] {
        const bool goesOn = !graph.places.empty() && line.Take("to");
        if (!goesOn && !line.Take("from")) return false;
        const u32 place = FindPlace(graph, line.Place());
        if (goesOn && place == last) line.Fail("a way leads from a point to itself");
        if (goesOn) graph.arcs.emplace_back(last, place);
        last = place;
        return true;
    });
    if (graph.arcs.empty()) return line.Fail(node.name + " leads nowhere");
    if (!scene.world.graphs.empty()) return line.Fail("a level can have only one \"ways\"");
    scene.world.graphs.push_back(scene.IdOf(node.name + "_GRAPH"));
    scene.Later([&scene, &node, graph]() mutable {
        for (Vec3f& place : graph.places) place = node.record.WorldMatrix() * place;
        scene.Add("Graph_Z", scene.world.graphs[0], ObjectHeader{.name = node.name, .type = GRAPH_Z}, graph);
    });
}
