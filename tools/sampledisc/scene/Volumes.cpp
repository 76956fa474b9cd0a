#include "ObjectHeader.h"
#include "SceneWords.h"
#include "VolumeWriter.h"

/// size x y z agent CLASS starts ANIMATION after SECONDS: around its place; the agent hears who comes in, stays and
/// leaves
void ReadVolume(Scene& scene, SourceLine& line, SceneNode& node) {
    Vec3f size = VEC3F_ONE;
    VolumeWriter volume;
    scene.ReadWords(line, node, [&] {
        if (line.Take("size"))
            size = Scene::ReadSize(line);
        else if (line.Take("agent"))
            volume.agent = line.Word("the agent's class");
        else if (line.Take("starts"))
            volume.nodeAnims.push_back(ReadAnimationName(scene, line));
        else if (line.Take("after"))
            volume.startDelay = line.Number("the delay", 0, 3600);
        else
            return false;
        return true;
    });
    if (volume.agent.empty()) return line.Fail(node.name + " has no agent");
    volume.boxes = {VolumeWriter::Box(VEC3F_NULL, size)};
    node.record.object = scene.IdOf(node.name + "_OBJECT");
    node.record.objectSphere = {VEC3F_NULL, size.GetNorm() / 2};
    scene.Add(
        "CollisionVol_Z", node.record.object,
        ObjectHeader{
            .name = node.name, .type = COLLISIONVOL_Z, .flags = ObjectFlag::NoDrawGrid, .halfExtents = size * 0.5f},
        volume);
}
