#include "LightWriter.h"
#include "ObjectHeader.h"
#include "SceneWords.h"

/// towards x y z [color #RRGGBB] [ambient #RRGGBB]: far away, and lights everything below it
void ReadLight(Scene& scene, SourceLine& line, SceneNode& node) {
    LightWriter light;
    scene.ReadWords(line, node, [&] {
        if (line.Take("towards"))
            light.towards = line.Place();
        else if (line.Take("color"))
            light.color = Vec3f(line.Paint());
        else if (line.Take("ambient"))
            light.ambient = Vec3f(line.Paint());
        else
            return false;
        return true;
    });
    light.intensity = 1;
    Vec3f direction = light.towards;
    if (!direction.CNormalize()) line.Fail("the light has no direction");

    node.record.object = scene.IdOf(node.name + "_OBJECT");
    node.record.objectSphere = {VEC3F_NULL, 1};
    const std::string data = scene.IdOf(node.name + "_DATA");
    const u32 flags = ObjectFlag::LightsSubtree | ObjectFlag::Ambience | ObjectFlag::HasBox |
                      ObjectFlag::NoCollisionGrid | ObjectFlag::NoDrawGrid;
    scene.Add("LightData_Z", data, LinkBlock(node.name),
              LightDataWriter{.direction = direction, .color = light.color, .ambient = light.ambient});
    scene.Add("Light_Z", node.record.object,
              ObjectHeader{.name = node.name, .defaultData = data, .type = LIGHT_Z, .flags = flags}, light);
}

/// reach distance [full distance] [color #RRGGBB]: lights what is near it, fully up to the second distance
/// [casts]: figures near it throw shadows
void ReadLamp(Scene& scene, SourceLine& line, SceneNode& node) {
    OmniWriter lamp{.start = 0.5f};
    u32 flags = ObjectFlag::LightsSubtree | ObjectFlag::NoCollisionGrid;
    scene.ReadWords(line, node, [&] {
        if (line.Take("reach"))
            lamp.end = line.Number("the distance", 0.01f, Scene::MaxSize);
        else if (line.Take("full"))
            lamp.start = line.Number("the distance", 0.01f, Scene::MaxSize);
        else if (line.Take("color"))
            lamp.color = line.Paint();
        else if (line.Take("casts"))
            flags |= ObjectFlag::CastsShadow;
        else
            return false;
        return true;
    });
    constexpr f32 SideOfSphere = 0.57735027f; // a box this large has its corners on the sphere
    node.record.object = scene.IdOf(node.name + "_OBJECT");
    node.record.objectSphere = {VEC3F_NULL, lamp.end};
    scene.Add(
        "Omni_Z", node.record.object,
        ObjectHeader{
            .name = node.name, .type = OMNI_Z, .flags = flags, .halfExtents = VEC3F_ONE * (lamp.end * SideOfSphere)},
        lamp);
}
