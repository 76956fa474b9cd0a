#include "SceneWords.h"
#include "SplineWriter.h"
#include <numbers>

/// Level, around the node's place; it begins at +X and goes on towards +Z.
static std::vector<Vec3f> Ring(f32 radius) {
    constexpr s32 Corners = 8;
    std::vector<Vec3f> ring;
    for (s32 i = 0; i < Corners; ++i) {
        const f32 angle = 2 * std::numbers::pi_v<f32> * f32(i) / Corners;
        ring.emplace_back(radius * std::cos(angle), 0, radius * std::sin(angle));
    }
    return ring;
}

/// from x y z to x y z to ... [closed], or ring RADIUS: a smooth curve, counted from its place
void ReadSpline(Scene& scene, SourceLine& line, SceneNode& node) {
    SplineWriter spline;
    scene.ReadWords(line, node, [&] {
        if (line.Take(spline.through.empty() ? "from" : "to"))
            spline.through.push_back(line.Place());
        else if (spline.through.empty() && line.Take("ring"))
            spline = {Ring(line.Number("the radius", 0.01f, Scene::MaxSize)), true};
        else if (line.Take("closed"))
            spline.closed = true;
        else
            return false;
        return true;
    });
    if (spline.through.size() < (spline.closed ? 3 : 2)) return line.Fail(node.name + " has too few points");
    const ObjectHeader header = spline.Header(node.name);
    if (header.halfExtents == VEC3F_NULL) return line.Fail(node.name + " has no length");
    node.record.object = scene.IdOf(node.name + "_OBJECT");
    node.record.objectSphere = {header.centre, header.halfExtents.GetNorm()};
    scene.Add("Spline_Z", node.record.object, header, spline);
}
