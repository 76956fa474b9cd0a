#include "SceneWords.h"

/// size WIDTH LENGTH is FILE: the area of a sub-level, whose scene is in FILE. Scripts use the sub-level's number to
/// load and remove it. The first one in the level has the number 1.
/// - Each time a sub-level is loaded, it starts afresh. So things that break or can be collected need the text
///   DONTNEEDSAVE, and enemies DONTSAVE.
/// - Ropes, spots, jets, rules and the splines of wandering guards don't work in a sub-level.
/// - While the hero is in the area of a sub-level that isn't loaded, no enemies appear.
void ReadSubLevel(Scene& scene, SourceLine& line, SceneNode& node) {
    if (scene.isSubLevel) return line.Fail("a sub-level belongs to the level itself");
    Vec2f size = VEC2F_ONE;
    std::filesystem::path file;
    scene.ReadWords(line, node, [&] {
        if (line.Take("size"))
            size = {line.Number("the width", 0.1f, Scene::MaxSize), line.Number("the length", 0.1f, Scene::MaxSize)};
        else if (line.Take("is"))
            file = line.File(scene.folder);
        else
            return false;
        return true;
    });
    if (file.empty()) return line.Fail("say which file " + node.name + " \"is\"");

    scene.Later([&scene, &node, size, file] {
        RangeWriter range;
        for (const Vec2f& side : {Vec2f(-1, -1), Vec2f(1, -1), Vec2f(1, 1), Vec2f(-1, 1)}) {
            const Vec3f corner = node.record.WorldMatrix() * Vec3f(side.x * size.x / 2, 0, side.y * size.y / 2);
            range.polygon.emplace_back(corner.x, corner.z);
        }
        std::vector<SubLevelWriter>& table = scene.world.subLevels;
        table.push_back({.id = s32(table.size()) + 1, .range = range});
        Scene(scene.pictures, scene.models, scene.disc, scene.mistakes).AddSubLevel(file, scene, node, range);
    });
}
