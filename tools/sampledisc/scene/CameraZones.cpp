#include "CameraZone_Z.h"
#include "ObjectHeader.h"
#include "SceneWords.h"
#include "ZoneWriter.h"
#include <optional>

/// A rectangle of the level, cut into strips that share one set of values.
static CameraZoneWriter MakeZones(const Mat4x4& place, const Vec2f& size, CameraZoneWriter::Set set,
                                  const std::optional<Vec3f>& eye) {
    constexpr u16 NbStrips = 3; // with fewer, the game would take it for the zone of a fixed camera
    constexpr f32 Top = 100;
    CameraZoneWriter record;
    for (u16 i = 0; i <= NbStrips; ++i)
        for (f32 side : {-0.5f, 0.5f})
            record.zones.points.push_back(place * Vec3f((f32(i) / NbStrips - 0.5f) * size.x, 0, side * size.y));
    for (u16 a = 0; a < 2 * NbStrips; a += 2) {
        const u16 b = a + 1, c = a + 3, d = a + 2;
        record.zones.zones.push_back({Top, {{a, b}, {b, c}, {c, d}, {d, a}}});
        record.setsOfZone.push_back({0});
    }
    if (eye) {
        set.flags = TriggerFlag::AtPoint;
        set.point = u16(record.zones.points.size());
        record.zones.points.push_back(place * *eye);
    }
    record.sets = {set};
    return record;
}

/// size width length [heading DEGREES] [height H] [distance D] [fov DEGREES] [from x y z] [far F]. While somebody
/// plays, the camera uses only `from` (sample/README.md) and F, which is how far it sees.
/// In the level behind the main menu, a zone around 0 0 0 makes the camera look at that point, from the height H and
/// the distance D. `heading` then says from where: with 180, from -Z.
void ReadCameraZone(Scene& scene, SourceLine& line, SceneNode& node) {
    Vec2f size = {4, 4};
    std::optional<Vec3f> eye;
    CameraZoneWriter::Set set{.heading = 180 * Degree, .fov = 50 * Degree, .height = 0.8f, .distance = 1.5f};
    scene.ReadWords(line, node, [&] {
        if (line.Take("size"))
            size = {line.Number("the width", 0.1f, 200), line.Number("the length", 0.1f, 200)};
        else if (line.Take("heading"))
            set.heading = line.Number("the angle", -360, 360) * Degree;
        else if (line.Take("height"))
            set.height = line.Number("the height");
        else if (line.Take("distance"))
            set.distance = line.Number("the distance", 0.01f, 100);
        else if (line.Take("fov"))
            set.fov = line.Number("the angle", 5, 105) * Degree;
        else if (line.Take("from"))
            eye = line.Place();
        else if (line.Take("far"))
            set.far = line.Number("the distance", 1, 1000);
        else
            return false;
        return true;
    });

    constexpr size_t MaxZones = 8;
    if (scene.world.cameraZones.size() == MaxZones) return line.Fail("a level can have at most 8 camera zones");
    const std::string resource = scene.world.cameraZones.emplace_back(scene.IdOf(node.name + "_ZONE"));
    scene.Later([&scene, &node, resource, size, set, eye] {
        // How far the box around the zone reaches beyond it on each side. Developers can draw maps of the camera zones
        // (ZoneCapture_Z), which leave out this much at two of their edges. With the margin, they still show the whole
        // zone.
        constexpr f32 Margin = 6;
        const Mat4x4 place = node.record.WorldMatrix();
        scene.Add("CameraZone_Z", resource,
                  ObjectHeader{.name = node.name,
                               .type = CAMERAZONE_Z,
                               .flags = 0,
                               .centre = place.GetTranslation(),
                               .halfExtents = {size.x / 2 + Margin, 0, size.y / 2 + Margin}},
                  MakeZones(place, size, set, eye));
    });
}
