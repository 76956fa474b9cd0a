#include "SceneWords.h"
#include "Shape.h"
#include <optional>

/// Gives a thing an empty mesh. The thing and the lines below it add to the mesh, which is written when the scene has
/// been read.
static Shape& NewShape(Scene& scene, SceneNode& node) {
    node.shape = std::make_shared<Shape>();
    node.record.object = scene.IdOf(node.name + "_OBJECT");
    scene.Later([&scene, &node] {
        scene.Show(*node.shape, node);
        if (ToUpper(node.GetOwnName()) == "IT_MARKER") return; // a mission's marker isn't ground: nobody stands on it
        const MeshWriter& mesh = node.shape->GetMesh();
        for (const MeshWriter::Triangle& face : mesh.triangles)
            scene.ground.push_back(
                {&node, {mesh.vertices[face.a], mesh.vertices[face.b], mesh.vertices[face.c]}, Scene::Ground::Faces});
        scene.AddGround(node, mesh);
    });
    return *node.shape;
}

namespace {
/// The words that boxes, stars, ramps, floors and walls share: picture NAME [thin | collision FLAGS]
/// - `thin`: the hero and the camera pass through the solid.
/// - `collision`: the sum of the numbers that apply. Without this word, the picture decides; for most pictures, the sum
///   is 0x7.
///       0x1           the hero can climb onto the solid from an edge
///       0x2           the hero bumps into the solid, and can stand on it
///       0x4           the camera bumps into the solid
///       0x20          whoever steps on the solid starts its animation
///       0x800         rigid bodies, such as rafts, pass through the solid
///       0x10000000    steps leave prints, as on a picture that "is dusty"
///       0x20040008    the solid is shallow water: steps splash in it, and leave wet prints behind it
struct SolidWords {
    Scene& scene;
    SourceLine& line;
    const Picture* picture = nullptr;
    bool thin = false;
    std::optional<u32> flags{};

    /// Reads the rest of the line. `more` reads the words that only this solid has. False after a mistake.
    template <class Take>
    bool Read(SceneNode& node, Take more) {
        scene.ReadWords(line, node, [&] {
            if (line.Take("picture"))
                picture = scene.FindPicture(line);
            else if (line.Take("thin"))
                thin = true;
            else if (line.Take("collision"))
                flags = line.Bits("the kind of collision");
            else
                return more();
            return true;
        });
        if (!picture) line.Fail(node.name + " has no picture");
        if (thin && flags) line.Fail("say \"thin\" or \"collision\", not both");
        return !line.IsFailed();
    }
    /// The picture for a face; `face` is null if the face has none of its own. Triangles take their collision flags
    /// from the material, so a solid with its own flags needs a variant of the picture.
    const Picture& Of(const Picture* face) const {
        const Picture& shown = face ? *face : *picture;
        return flags ? scene.GetVariant(shown, *flags) : shown;
    }
};
} // namespace

static void ReadPanel(Scene& scene, SourceLine& line, SceneNode& node, bool standing) {
    Vec2f size = VEC2F_ONE;
    SolidWords words{scene, line};
    const auto takeSize = [&] {
        if (!line.Take("size")) return false;
        size.x = line.Number("the width", 0.01f, Scene::MaxSize);
        size.y = line.Number(standing ? "the height" : "the depth", 0.01f, Scene::MaxSize);
        return true;
    };
    if (!words.Read(node, takeSize)) return;
    const Vec3f right = VEC3F_LEFT * size.x, down = (standing ? VEC3F_DOWN : VEC3F_BACK) * size.y;
    const Vec3f topLeft = standing ? right * -0.5f - down : (right + down) * -0.5f;
    Shape& panel = NewShape(scene, node);
    panel.AddPanel(topLeft, right, down, words.Of(nullptr));
    if (words.thin) panel.MakeThin();
}

/// size WIDTH DEPTH: lies flat, and is visible from above
void ReadFloor(Scene& scene, SourceLine& line, SceneNode& node) { ReadPanel(scene, line, node, false); }
/// size WIDTH HEIGHT: stands upright, with the middle of its lower edge at its position, and is visible from -Z
void ReadWall(Scene& scene, SourceLine& line, SceneNode& node) { ReadPanel(scene, line, node, true); }

static void ReadBlock(Scene& scene, SourceLine& line, SceneNode& node,
                      void (Shape::*add)(const Vec3f& size, const Shape::Faces& faces)) {
    Vec3f size = VEC3F_ONE;
    const Picture *front = nullptr, *top = nullptr;
    SolidWords words{scene, line};
    const auto take = [&] {
        if (line.Take("size"))
            size = Scene::ReadSize(line);
        else if (line.Take("front"))
            front = scene.FindPicture(line);
        else if (line.Take("top"))
            top = scene.FindPicture(line);
        else
            return false;
        return true;
    };
    if (!words.Read(node, take)) return;
    Shape& block = NewShape(scene, node);
    (block.*add)(size, {&words.Of(nullptr), &words.Of(front), &words.Of(top)});
    if (words.thin) block.MakeThin();
}

/// size x y z [front NAME] [top NAME]: a block around its place
void ReadBox(Scene& scene, SourceLine& line, SceneNode& node) { ReadBlock(scene, line, node, &Shape::AddBox); }
/// size x y z [front NAME] [top NAME]: a ramp, which is a block cut from its lower edge at -Z to its upper edge at +Z.
/// `front` is the picture of the high end.
void ReadRamp(Scene& scene, SourceLine& line, SceneNode& node) { ReadBlock(scene, line, node, &Shape::AddRamp); }
/// size x y z [front NAME] [top NAME]: a star around its place, with its front towards -Z
void ReadStar(Scene& scene, SourceLine& line, SceneNode& node) { ReadBlock(scene, line, node, &Shape::AddStar); }

/// solid box size x y z | cylinder radius R height H | sphere radius R; at x y z [picture NAME] [collision FLAGS]
/// [named NAME]
/// - `picture`: makes a cylinder or a sphere visible. A box is always invisible.
/// - `collision`: the same numbers as for SolidWords. Without this word, the solid has 0x2.
void ReadPrimitive(Scene& scene, SourceLine& line, SceneNode& node) {
    if (!node.shape) return Scene::FailBelow(node, line, "a solid belongs below a box, ramp, floor or wall");
    const bool isBox = line.Take("box"), isCylinder = !isBox && line.Take("cylinder");
    if (!isBox && !isCylinder && !line.Take("sphere"))
        return line.Fail("a solid must be a box, a cylinder or a sphere");
    Vec3f place = VEC3F_NULL, size = VEC3F_ONE;
    f32 radius = 0.5f, height = 1;
    u32 flags = PrimitiveFlag::Solid;
    std::string name;
    const Picture* picture = nullptr;
    while (line.HasMore()) {
        if (line.Take("at"))
            place = line.Place();
        else if (isBox && line.Take("size"))
            size = Scene::ReadSize(line);
        else if (!isBox && line.Take("radius"))
            radius = line.Number("the radius", 0.01f, Scene::MaxSize / 2);
        else if (isCylinder && line.Take("height"))
            height = line.Number("the height", 0.01f, Scene::MaxSize);
        else if (!isBox && line.Take("picture"))
            picture = scene.FindPicture(line);
        else if (line.Take("collision"))
            flags = line.Bits("the kind of collision");
        else if (line.Take("named"))
            name = line.Word("a name");
        else
            line.CheckEnd();
    }
    if (isBox)
        node.shape->AddSolid(MeshWriter::Box{place, size * 0.5f, flags, name});
    else if (isCylinder)
        node.shape->AddSolid(MeshWriter::Cylinder{place, height, radius, flags, name}, picture);
    else
        node.shape->AddSolid(MeshWriter::Sphere{place, radius, flags, name}, picture);
}
