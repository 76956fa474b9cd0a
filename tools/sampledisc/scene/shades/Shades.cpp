#include "Shades.h"
#include "Shape.h"
#include <algorithm>

namespace {

f32 AreaOf(const Piece& piece) {
    f32 area = 0;
    for (size_t i = 0; i < piece.size(); ++i) area += Cross(piece[i].place, piece[(i + 1) % piece.size()].place) / 2;
    return area;
}

/// Cuts off what is outside of a convex outline.
void Clip(Piece& piece, const std::vector<Vec2f>& outline) {
    for (size_t i = 0; i < outline.size() && !piece.empty(); ++i) {
        const Vec2f from = outline[i], way = outline[(i + 1) % outline.size()] - from;
        const auto inside = [&](const Spot& spot) { return Cross(way, spot.place - from); };
        Piece left;
        for (size_t k = 0; k < piece.size(); ++k) {
            const Spot &a = piece[k], &b = piece[(k + 1) % piece.size()];
            const f32 atA = inside(a), atB = inside(b);
            if (atA >= 0) left.push_back(a);
            if ((atA >= 0) == (atB >= 0)) continue;
            const f32 part = atA / (atA - atB);
            left.push_back({a.place + (b.place - a.place) * part, std::lerp(a.along, b.along, part),
                            std::lerp(a.strength, b.strength, part)});
        }
        piece = left;
    }
}

// The picture goes from darkest on the left to nothing on the right. A weaker shade uses only the right part of it.
// Different rows for different strengths would mix in the picture's mipmaps, which are used far away.
constexpr u32 Width = 64, Height = 4;
constexpr f32 Darkest = 0.85f, Steepness = 1.55f;

f32 FindColumn(const Spot& spot) {
    const f32 part = 1 - (1 - spot.along) * std::pow(spot.strength, 1 / Steepness);
    return (part * (Width - 1) + 0.5f) / Width;
}

/// Rounds a place to what a mesh can store. If each mesh did this by itself, relative to its own middle, shades in two
/// meshes wouldn't fit together where they meet.
Vec3f Rounded(const Vec3f& place) {
    constexpr f32 PerUnit = 1024;
    const auto rounded = [](f32 x) { return std::floor(x * PerUnit + 0.5f) / PerUnit; };
    return {rounded(place.x), rounded(place.y), rounded(place.z)};
}

} // namespace

void Shades::PaintOn(Picture& picture) {
    picture.bitmap = BitmapWriter(Width, Height, BitmapWriter::Blended);
    for (u32 x = 0; x < Width; ++x) {
        const f32 dark = Darkest * std::pow(1 - f32(x) / (Width - 1), Steepness);
        for (u32 y = 0; y < Height; ++y) picture.bitmap.SetPixel(x, y, {8, 4, 8, u8(255 * dark + 0.5f)});
    }
    picture.glow = 1;
    picture.renderFlags = RenderFlag::BeforeOthers | RenderFlag::ClampU | RenderFlag::ClampV;
}

void Shades::Lay(const Side& onto, Piece piece, const SceneNode& owner, Stay stay) {
    constexpr f32 Nothing = 1e-6f;
    constexpr f32 Above = 0.0015f; // units between a shade and its face, so that the face doesn't hide it
    if (AreaOf(piece) < 0) std::ranges::reverse(piece);
    Clip(piece, onto.outline);
    if (piece.size() < 3 || AreaOf(piece) < Nothing) return;
    Vec2f min = piece[0].place, max = min;
    for (const Spot& spot : piece) min = Min(min, spot.place), max = Max(max, spot.place);
    const SceneNode& shown = stay == Stay::Hides ? owner : MeshFor(owner, onto.At((min + max) * 0.5f));
    Mat4x4 fromWorld;
    Inverse2(shown.record.WorldMatrix(), fromWorld);
    Vec3f normal = fromWorld.MulWithoutTrans(onto.normal);
    normal.Normalize();
    std::vector<Shape::Corner> corners;
    for (const Spot& spot : piece)
        corners.push_back(
            {Rounded(fromWorld * (onto.At(spot.place) + onto.GetLift(spot.place) * Above)), {FindColumn(spot), 0.5f}});
    shown.shape->AddPiece(corners, normal, picture);
    isUsed = true;
}

/// The mesh for shades near that place. There are several, because a mesh stores places in 16 bits.
SceneNode& Shades::MeshFor(const SceneNode& owner, const Vec3f& place) {
    constexpr f32 Cell = 16;
    constexpr size_t MostVertices = 60000;
    SceneNode* top = owner.parent; // so that the level's fog applies to the shade
    while (top->parent && top->parent->parent) top = top->parent;
    const auto cellOf = [](f32 x) { return s32(std::floor(x / Cell + 0.5f)); };
    const std::array<s32, 3> cell = {cellOf(place.x), cellOf(place.y), cellOf(place.z)};
    SceneNode*& mesh = meshes[{top, cell}];
    if (!mesh || mesh->shape->GetMesh().vertices.size() > MostVertices)
        mesh = &addMesh(*top, Vec3f(f32(cell[0]), f32(cell[1]), f32(cell[2])) * Cell);
    return *mesh;
}
