#include "Body.h"
#include <algorithm>

namespace {

/// The corners of the places' convex hull, counterclockwise.
std::vector<Vec2f> Surround(std::vector<Vec2f> places) {
    std::ranges::sort(places, [](const Vec2f& a, const Vec2f& b) { return a.x != b.x ? a.x < b.x : a.y < b.y; });
    constexpr f32 Straight = 1e-7f;
    std::vector<Vec2f> hull;
    for (s32 pass = 0; pass < 2; ++pass) {
        const size_t first = hull.size();
        for (const Vec2f& place : places) {
            while (hull.size() >= first + 2 &&
                   Cross(hull.back() - hull[hull.size() - 2], place - hull[hull.size() - 2]) <= Straight)
                hull.pop_back();
            hull.push_back(place);
        }
        if (!hull.empty()) hull.pop_back();
        std::ranges::reverse(places);
    }
    return hull;
}

/// Darkens the ground within an outline, and around it up to a distance of `reach`.
void ShadeBelow(const Side& onto, const std::vector<Vec2f>& outline, f32 reach, f32 strength, const SceneNode& owner,
                Shades& shades) {
    Piece middle;
    for (size_t i = 0; i < outline.size(); ++i) {
        const Vec2f &a = outline[i], &b = outline[(i + 1) % outline.size()], &c = outline[(i + 2) % outline.size()];
        const auto outwards = [](const Vec2f& from, const Vec2f& to) {
            const Vec2f way = to - from;
            return Vec2f(way.y, -way.x) * (1 / Length(way));
        };
        const Vec2f out = outwards(a, b) * reach, next = outwards(b, c) * reach;
        middle.push_back({a, 0, strength});
        shades.Lay(onto, {{a, 0, strength}, {b, 0, strength}, {b + out, 1, strength}, {a + out, 1, strength}}, owner,
                   Stay::Put);
        Vec2f between = out + next;
        between *= reach / Max(Length(between), 1e-6f);
        shades.Lay(onto, {{b, 0, strength}, {b + out, 1, strength}, {b + between, 1, strength}}, owner, Stay::Put);
        shades.Lay(onto, {{b, 0, strength}, {b + between, 1, strength}, {b + next, 1, strength}}, owner, Stay::Put);
    }
    shades.Lay(onto, middle, owner, Stay::Put);
}

} // namespace

Body::Body(const SceneNode& newNode, std::vector<Vec3f> newPlaces, bool newIsBox, bool newIsFilmed)
    : node(newNode), places(std::move(newPlaces)), isBox(newIsBox), isFilmed(newIsFilmed) {
    min = max = places[0];
    for (const Vec3f& place : places) min = Min(min, place), max = Max(max, place);
    foot = {(min.x + max.x) / 2, min.y, (min.z + max.z) / 2};
}

void Body::Shade(const std::vector<const Side*>& grounds, Shades& shades) {
    const Side* below = FindGround(grounds);
    if (!below) return;
    const f32 level = below->Below(foot).y;
    gap = foot.y - level;
    if (Stands() && isBox && !isFilmed) return; // the box's sides darken the ground instead
    for (const Side* ground : grounds)
        if (IsNear(*ground, Shades::Farthest) && Abs(ground->Below(foot).y - level) <= Side::Touching)
            Darken(*ground, shades);
}

bool Body::IsNear(const Side& ground, f32 reach) const {
    return ground.min.x <= max.x + reach && ground.max.x >= min.x - reach && ground.min.z <= max.z + reach &&
           ground.max.z >= min.z - reach;
}

const Side* Body::FindGround(const std::vector<const Side*>& grounds) const {
    const Side* below = nullptr;
    f32 nearest = 1e9f;
    for (const Side* ground : grounds) {
        if (ground->node == &node || !IsNear(*ground, 0)) continue;
        const f32 height = foot.y - ground->Below(foot).y;
        if (height >= -Side::Touching && height < nearest && ground->Covers(foot)) below = ground, nearest = height;
    }
    return below;
}

void Body::Darken(const Side& ground, Shades& shades) const {
    // The shade of a standing body has the outline of its foot. The foot reaches up to `Foot` units, or up to the
    // fraction `PartOfFoot` of the body's height if that is lower.
    constexpr f32 Foot = 0.03f, PartOfFoot = 1 / 3.0f;
    constexpr f32 WhereItStands = 0.9f, Faintest = 0.08f; // strength below a standing body, and the least that counts
    constexpr f32 PerSize = 0.8f;                         // how far the shade reaches, for each unit of the body's size
    const Vec3f size = max - min;
    const f32 highest = Stands() ? Min(Foot, size.y * PartOfFoot) : 1e9f;
    std::vector<Vec2f> spots;
    for (const Vec3f& place : places)
        if (place.y - ground.Below(place).y < highest) spots.push_back(ground.On(ground.Below(place)));
    const std::vector<Vec2f> outline = Surround(spots);
    if (outline.size() < 3) return;
    if (Stands()) {
        const f32 breadth = std::sqrt(size.x * size.z);
        const f32 reach = isBox ? 0 : Min(Min(breadth, size.y) * PerSize, Shades::Farthest);
        return ShadeBelow(ground, outline, reach, WhereItStands, node, shades);
    }
    // The higher a body hangs and the narrower it is, the less it darkens the ground.
    f32 area = 0;
    for (size_t i = 0; i < outline.size(); ++i) area += Cross(outline[i], outline[(i + 1) % outline.size()]) / 2;
    const f32 width = area / Max(size.x, size.z);
    const f32 strength = width * width / (width * width + 2 * gap * gap);
    if (strength >= Faintest) ShadeBelow(ground, outline, Min(gap, Shades::Farthest), strength, node, shades);
}
