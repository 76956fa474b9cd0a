#include "SceneWords.h"
#include "Shape.h"

static void ReadPanel(Scene& scene, SourceLine& line, SceneNode& node, bool standing) {
    Vec2f size = VEC2F_ONE;
    const Picture* picture = nullptr;
    bool thin = false;
    scene.ReadWords(line, node, [&] {
        if (line.Take("size")) {
            size.x = line.Number("the width", 0.01f, Scene::MaxSize);
            size.y = line.Number(standing ? "the height" : "the depth", 0.01f, Scene::MaxSize);
        } else if (line.Take("picture")) {
            picture = scene.FindPicture(line);
        } else if (line.Take("thin")) {
            thin = true;
        } else {
            return false;
        }
        return true;
    });
    if (!picture) return line.Fail(node.name + " has no picture");
    const Vec3f right = VEC3F_LEFT * size.x, down = (standing ? VEC3F_DOWN : VEC3F_BACK) * size.y;
    const Vec3f topLeft = standing ? right * -0.5f - down : (right + down) * -0.5f;
    Shape panel;
    panel.AddPanel(topLeft, right, down, *picture);
    if (thin) panel.MakeThin();
    scene.Show(panel, node);
}

/// size across deep picture NAME [thin]: lies there, seen from above
void ReadFloor(Scene& scene, SourceLine& line, SceneNode& node) { ReadPanel(scene, line, node, false); }
/// size across high picture NAME [thin]: stands on its place and looks along -Z
void ReadWall(Scene& scene, SourceLine& line, SceneNode& node) { ReadPanel(scene, line, node, true); }

/// size x y z picture NAME [front NAME] [top NAME]: around its place
void ReadBox(Scene& scene, SourceLine& line, SceneNode& node) {
    Vec3f size = VEC3F_ONE;
    Shape::Faces faces{};
    scene.ReadWords(line, node, [&] {
        if (line.Take("size")) {
            size = Scene::ReadSize(line);
        } else if (line.Take("picture")) {
            faces.sides = scene.FindPicture(line);
        } else if (line.Take("front")) {
            faces.front = scene.FindPicture(line);
        } else if (line.Take("top")) {
            faces.top = scene.FindPicture(line);
        } else {
            return false;
        }
        return true;
    });
    if (!faces.sides) return line.Fail(node.name + " has no picture");
    if (!faces.front) faces.front = faces.sides;
    if (!faces.top) faces.top = faces.sides;
    Shape box;
    box.AddBox(size, faces);
    scene.Show(box, node);
}
