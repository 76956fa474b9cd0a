#include "LightWriter.h"
#include "ObjectHeader.h"
#include "SceneWords.h"

/// The flags of a light or fog that affects everything attached to its node.
constexpr u32 AmbienceFlags =
    ObjectFlag::Ambience | ObjectFlag::HasBox | ObjectFlag::NoCollisionGrid | ObjectFlag::NoDrawGrid;

/// towards x y z [color #RRGGBB] [ambient #RRGGBB]: a distant light, for everything attached to it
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
    const u32 flags = ObjectFlag::SwitchedOn | AmbienceFlags;
    scene.Add("LightData_Z", data, LinkBlock(node.name),
              LightDataWriter{.direction = direction, .color = light.color, .ambient = light.ambient});
    scene.Add("Light_Z", node.record.object,
              ObjectHeader{.name = node.name, .defaultData = data, .type = LIGHT_Z, .flags = flags}, light);
}

/// reach distance [full distance] [color #RRGGBB]: lights what is near it, at full strength up to the second distance
/// [casts]: figures and things near it throw shadows
void ReadLamp(Scene& scene, SourceLine& line, SceneNode& node) {
    OmniWriter lamp{.start = 0.5f};
    u32 flags = ObjectFlag::SwitchedOn | ObjectFlag::NoCollisionGrid;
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
    constexpr f32 SideOfSphere = 0.57735027f; // half the side of a cube whose corners are on a sphere of radius 1
    node.record.object = scene.IdOf(node.name + "_OBJECT");
    node.record.objectSphere = {VEC3F_NULL, lamp.end};
    scene.Add(
        "Omni_Z", node.record.object,
        ObjectHeader{
            .name = node.name, .type = OMNI_Z, .flags = flags, .halfExtents = VEC3F_ONE * (lamp.end * SideOfSphere)},
        lamp);
}

/// depth distance [color #RRGGBB]: the fog of the level. It covers what is attached to its node, and gets thicker up to
/// that distance from the camera.
/// [local]: the fog of one place. The level's fog takes on its depth and colour when the camera comes above ground that
/// is attached to the local fog's node. It keeps them until the camera is above the ground of another local fog. So the
/// ground around the place needs one, too, as in sample/levels/gutter.scene.
/// The words for the text of a fog, such as DELTAFOG, are in CamFog_C.h.
void ReadFog(Scene& scene, SourceLine& line, SceneNode& node) {
    FogWriter fog{.scale = VEC3F_ONE * 10};
    scene.ReadWords(line, node, [&] {
        if (line.Take("depth"))
            fog.scale = VEC3F_ONE * line.Number("the distance", 0.1f, 1000);
        else if (line.Take("color"))
            fog.color = Vec3f(line.Paint());
        else if (line.Take("local"))
            fog.active = false;
        else
            return false;
        return true;
    });
    if (fog.active && node.parent && node.parent->parent)
        line.Fail("a fog that is indented below another thing must be \"local\"");

    node.record.object = scene.IdOf(node.name + "_OBJECT");
    node.record.objectSphere = {VEC3F_NULL, 1};
    const std::string data = scene.IdOf(node.name + "_DATA");
    scene.Add("HFogData_Z", data, LinkBlock(node.name), FogDataWriter{.color = fog.color, .active = fog.active});
    scene.Add("HFog_Z", node.record.object,
              ObjectHeader{.name = node.name, .defaultData = data, .type = HFOG_Z, .flags = AmbienceFlags}, fog);
}
