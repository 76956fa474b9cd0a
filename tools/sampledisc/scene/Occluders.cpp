#include "ObjectHeader.h"
#include "SceneWords.h"
#include "ZoneWriter.h"

/// Makes the zone around the block, up to the distance `reach`. The block hides things only while the camera is in this
/// zone.
static OccluderWriter MakeZone(const Mat4x4& place, const Vec3f& size, f32 reach) {
    constexpr u16 NbCorners = 4;
    const Vec3f half = size * 0.5f;
    OccluderWriter record;
    for (const f32 margin : {0.0f, reach})
        for (const Vec2f& corner : {Vec2f(-1, -1), Vec2f(1, -1), Vec2f(1, 1), Vec2f(-1, 1)})
            record.zones.points.push_back(place *
                                          Vec3f(corner.x * (half.x + margin), half.y, corner.y * (half.z + margin)));
    ZoneWriter::Zone around{record.zones.points[0].y, {}};
    for (u16 i = 0; i < NbCorners; ++i) {
        const u16 next = u16((i + 1) % NbCorners);
        around.sides.push_back({next, i, ZoneWriter::Wall}); // in this order of its ends, the wall faces outwards
        around.sides.push_back({u16(NbCorners + i), u16(NbCorners + next)});
    }
    record.zones.zones = {around};
    return record;
}

/// size x y z [reach D]: an invisible block. What is behind it needn't be drawn while the camera is at most D away.
/// If more than three lamps reach a thing, only three of them light it. The block can change which ones.
void ReadOccluder(Scene& scene, SourceLine& line, SceneNode& node) {
    Vec3f size = {1, 1, 1};
    f32 reach = 3;
    scene.ReadWords(line, node, [&] {
        if (line.Take("size"))
            size = Scene::ReadSize(line);
        else if (line.Take("reach"))
            reach = line.Number("the distance", 0.1f, Scene::MaxSize);
        else
            return false;
        return true;
    });

    if (!scene.world.occluders.empty()) return line.Fail("the camera heeds only one occluder in a level");
    const std::string resource = scene.world.occluders.emplace_back(scene.IdOf(node.name + "_WALLS"));
    scene.Later([&scene, &node, resource, size, reach] {
        scene.Add("Occluder_Z", resource, ObjectHeader{.name = node.name, .type = OCCLUDER_Z, .flags = 0},
                  MakeZone(node.record.WorldMatrix(), size, reach));
    });
}
