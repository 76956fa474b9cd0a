// The sky of a level: a box that is painted with the colour of each direction. The stars and the moon are inside it.

#include "Exact_Z.h"
#include "SceneWords.h"
#include "SceneryWriters.h"
#include "Shape.h"
#include "Warp_Z.h"
#include <random>

namespace {

constexpr f32 StarDistance = 25;

struct SkyColors {
    Vec3f above = VEC3F_NULL, horizon = VEC3F_NULL, below = VEC3F_NULL;
    Color clouds = {0, 0, 0, 0};

    /// How much the clouds hide of what is behind them, from 0 to 1.
    f32 GetCover(const Vec3f& way) const {
        // The clouds are waves that bend each other, each finer and fainter than the last. They lie on a ceiling that
        // gets lower towards the horizon.
        Vec2f p = Vec2f(way.x, way.z) * (2 / (Abs(way.y) + 0.35f));
        f32 sum = 0, strength = 0.5f;
        for (s32 i = 0; i < 4; ++i, strength *= 0.55f) {
            sum += strength * ExactSin(p.x + 1.3f * ExactSin(0.8f * p.y));
            p = {1.5f * p.x + 1.1f * p.y + 2, 1.5f * p.y - 1.1f * p.x};
        }
        return clouds.a * Clamp(0.45f + 0.8f * sum, 0.0f, 1.0f) * Clamp(5 * way.y, 0.0f, 1.0f);
    }
    Vec3f At(const Vec3f& way) const {
        const Vec3f clear = horizon + ((way.y > 0 ? above : below) - horizon) * (1 - ExactExp(-4 * Abs(way.y)));
        return clear + (Vec3f(clouds) - clear) * GetCover(way);
    }
};

Picture PaintFace(const SkyColors& sky, s32 face, const std::string& name) {
    constexpr u32 Size = 128;
    Vec3f corners[4];
    for (const Warp_Z::FaceVertex& vertex : Warp_Z::Strips[face])
        corners[vertex.pictureCorner] = WarpWriter::Corners[vertex.corner];
    Picture picture{
        .name = name, .bitmap = {Size, Size}, .glow = 1, .renderFlags = RenderFlag::ClampU | RenderFlag::ClampV};
    for (u32 y = 0; y < Size; ++y)
        for (u32 x = 0; x < Size; ++x) {
            // The outermost pixels are on the edges of the box, so neighbouring faces have the same colours there.
            Vec3f way =
                corners[0] + ((corners[1] - corners[0]) * f32(x) + (corners[2] - corners[0]) * f32(y)) / (Size - 1);
            way.Normalize();
            const Vec3f c = sky.At(way) * 255 + VEC3F_HALF;
            picture.bitmap.SetPixel(x, y, {TruncToU8(c.x), TruncToU8(c.y), TruncToU8(c.z)});
        }
    return picture;
}

/// Adds a square that faces the camera. `size`: as a fraction of its distance.
void AddBody(Shape& bodies, Vec3f way, f32 size, const Picture& picture) {
    way.Normalize();
    Vec3f right = way ^ VEC3F_UP;
    if (!right.CNormalize()) right = VEC3F_RIGHT;
    right *= size * StarDistance;
    const Vec3f down = way ^ right;
    bodies.AddPanel(way * StarDistance - (right + down) * 0.5f, right, down, picture);
}

void AddStars(Shape& bodies, const SkyColors& sky, s32 count, const Picture& picture) {
    std::minstd_rand numbers;
    const auto chance = [&] { return f32(numbers()) / f32(numbers.max()); };
    for (s32 i = 0; i < count; ++i) {
        const f32 height = chance(), turn = FullTurn * chance(), level = std::sqrt(1 - height * height);
        const Vec3f way = {level * ExactCos(turn), height, level * ExactSin(turn)};
        const f32 bright = chance();
        if (sky.GetCover(way) < 0.2f) AddBody(bodies, way, 0.005f + 0.009f * bright * bright * bright, picture);
    }
}

} // namespace

/// above, horizon, below #RRGGBB [clouds #RRGGBBAA] [stars COUNT PICTURE] [moon PICTURE x y z size]
void ReadSky(Scene& scene, SourceLine& line, SceneNode& node) {
    SkyColors sky;
    Shape bodies;
    s32 nbStars = 0;
    const Picture *star = nullptr, *moon = nullptr;
    scene.ReadWords(line, node, [&] {
        if (line.Take("above")) {
            sky.above = Vec3f(line.Paint());
        } else if (line.Take("horizon")) {
            sky.horizon = Vec3f(line.Paint());
        } else if (line.Take("below")) {
            sky.below = Vec3f(line.Paint());
        } else if (line.Take("clouds")) {
            sky.clouds = line.Paint();
        } else if (line.Take("stars")) {
            nbStars = s32(line.Number("the number of stars", 1, 4000));
            star = scene.FindPicture(line);
        } else if (line.Take("moon")) {
            moon = scene.FindPicture(line);
            const Vec3f way = line.Place();
            const f32 size = line.Number("the size", 0.01f, 1);
            if (moon) AddBody(bodies, way, size, *moon);
        } else {
            return false;
        }
        return true;
    });
    if (!scene.world.warp.empty()) return line.Fail("a level can have only one sky");
    if (star) AddStars(bodies, sky, nbStars, *star);

    WarpWriter warp;
    for (s32 face = 0; face < Warp_Z::NbFaces; ++face) {
        const Picture picture = PaintFace(sky, face, node.name + std::to_string(face));
        picture.AddTo(scene.disc, scene.archive, scene.level);
        warp.faces[size_t(face)] = scene.UseAnimation(picture);
    }
    if (star || moon) {
        SceneNode root{.name = node.name + "_BODIES"};
        root.record.flags |= NodeFlag::TransformChanged;
        bodies.MakeThin();
        scene.Show(bodies, root);
        warp.root = scene.IdOf(root.name);
        scene.Add("Node_Z", warp.root, LinkBlock(root.name), root.record);
    }
    scene.world.warp = scene.IdOf(node.name + "_BOX");
    scene.Add("Warp_Z", scene.world.warp, LinkBlock(node.name), warp);
}
