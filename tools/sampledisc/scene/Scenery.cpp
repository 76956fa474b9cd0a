// Things that are visible, but not solid: shapes that turn to the camera, and flares. Also regions and trees, which the
// game stores but doesn't use.

#include "ObjectHeader.h"
#include "SceneWords.h"
#include "SceneryWriters.h"

/// size width height picture NAME [free] [spots places]: pictures that turn to the camera. They stand upright on their
/// spots; free ones also tilt, and have their middle at the spot.
void ReadShapes(Scene& scene, SourceLine& line, SceneNode& node) {
    RotShapeWriter record;
    Vec2f size = VEC2F_ONE;
    std::vector<Vec3f> spots = {VEC3F_NULL};
    scene.ReadWords(line, node, [&] {
        if (line.Take("size")) {
            size = {line.Number("the width", 0.01f, Scene::MaxSize), line.Number("the height", 0.01f, Scene::MaxSize)};
        } else if (line.Take("picture")) {
            if (const Picture* picture = scene.FindPicture(line)) record.animations = {scene.UseAnimation(*picture)};
        } else if (line.Take("free")) {
            record.upright = false;
        } else if (line.Take("spots")) {
            spots = line.Places();
        } else {
            return false;
        }
        return true;
    });
    if (record.animations.empty()) return line.Fail(node.name + " has no picture");
    if (spots.empty()) return line.Fail(node.name + " has no spots");

    const f32 bottom = record.upright ? 0 : -size.y / 2;
    Vec3f min = spots[0], max = spots[0];
    for (const Vec3f& spot : spots) {
        record.shapes.push_back({spot, size.x / 2, bottom + size.y, bottom});
        min = Min(min, spot), max = Max(max, spot);
    }
    const ObjectHeader header{.name = node.name,
                              .type = ROTSHAPE_Z,
                              .flags = ObjectFlag::Draws | ObjectFlag::NoCollisionGrid,
                              .centre = (min + max) * 0.5f,
                              .halfExtents = (max - min) * 0.5f + VEC3F_ONE * Max(size.x, size.y)};
    scene.Show("RotShape_Z", header, record, node, "RotShapeData_Z", record.GetData());
}

/// [masked]: a lens flare that shines towards +Z. The lines below it in the text add its glints. `masked`: the first
/// glint is an invisible mask. The second glint ignores the mask. The others are visible only where they overlap the
/// mask.
void ReadFlare(Scene& scene, SourceLine& line, SceneNode& node) {
    u32 masked = 0;
    scene.ReadWords(line, node, [&] { return line.Take("masked") && (masked = ObjectFlag::MaskedFlare); });
    const FlareWriter& record = node.parts.emplace<FlareWriter>();
    scene.Later([&, masked] {
        if (record.elements.empty()) return line.Fail(node.name + " has no glint");
        constexpr u32 Flags =
            ObjectFlag::Ambience | ObjectFlag::Draws | ObjectFlag::NoCollisionGrid | ObjectFlag::NoDrawGrid;
        scene.Show("Flare_Z", {.name = node.name, .type = FLARE_Z, .flags = Flags | masked}, record, node,
                   "FlareData_Z", ObjectDataWriter{.flags = masked});
    });
}

/// PICTURE place size #RRGGBBAA: place 1 is at the flare, 0 in the middle of the screen. The picture looks as large as
/// a thing of that size one unit in front of the camera.
void ReadGlint(Scene& scene, SourceLine& line, SceneNode& node) {
    FlareWriter* flare = std::any_cast<FlareWriter>(&node.parts);
    if (!flare) return Scene::FailBelow(node, line, "a glint belongs below a flare");
    const Picture* picture = scene.FindPicture(line);
    if (!picture) return;
    flare->elements.push_back({.animation = scene.UseAnimation(*picture),
                               .place = line.Number("the place", -4, 4),
                               .size = line.Number("the size", 0.001f, 4) / 2,
                               .color = line.Paint()});
    line.CheckEnd();
}

/// radius r height h opening degrees: a region like a slice of cake. Its tip is at the node, and it points towards +Z.
/// `opening` is the angle at the tip.
void ReadRegion(Scene& scene, SourceLine& line, SceneNode& node) {
    EmiterWriter record;
    scene.ReadWords(line, node, [&] {
        if (line.Take("radius"))
            record.radius = line.Number("the radius", 0.01f, Scene::MaxSize);
        else if (line.Take("height"))
            record.height = line.Number("the height", 0.01f, Scene::MaxSize);
        else if (line.Take("opening"))
            record.angle = line.Number("the opening", 1, 360) * Degree;
        else
            return false;
        return true;
    });
    const Vec3f half = {record.radius, record.height / 2, record.radius};
    scene.Show("Emiter_Z", {.name = node.name, .type = EMITER_Z, .flags = ObjectFlag::NoDrawGrid, .halfExtents = half},
               record, node);
}

/// picture NAME: a tree with one branch and leaves that show the picture
void ReadTree(Scene& scene, SourceLine& line, SceneNode& node) {
    TreeWriter record{.branches = {{1, 1, 1, 1, 1, 1}}};
    scene.ReadWords(line, node, [&] {
        if (!line.Take("picture")) return false;
        if (const Picture* leaves = scene.FindPicture(line)) record.objects = {leaves->GetMaterial(scene.level)};
        return true;
    });
    constexpr u32 Flags = ObjectFlag::NoDrawGrid | ObjectFlag::NoCollisionGrid;
    scene.Show("Tree_Z", {.name = node.name, .type = TREE_Z, .flags = Flags}, record, node);
}
