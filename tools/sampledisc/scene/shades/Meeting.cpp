#include "Meeting.h"
#include "Exact_Z.h"
#include <algorithm>

void Meeting::Shade(const std::vector<Side>& sides, Shades& shades) {
    if (!FindFoot() || !FindReach()) return;
    if (by.isPanel)
        for (End& end : ends) JoinNext(end, sides);
    LayAlong(shades);
    for (s32 i = 0; i < 2; ++i)
        if (!ends[i].goesOn) LayAround(ends[i], ends[1 - i], shades);
}

Vec2f Meeting::GetAway(const Side& standing) const {
    Vec3f out = standing.normal - onto.normal * (onto.normal * standing.normal);
    out.Normalize();
    return onto.On(onto.corners[0] + out);
}

bool Meeting::FindFoot() {
    constexpr f32 MostAlike = 0.7f, MostOpposed = -0.9f; // limits for the cosine of the angle between faces that meet
    constexpr f32 Shortest = 0.008f, HighestCut = 0.001f;
    const f32 facing = onto.normal * by.normal;
    if (facing > MostAlike || facing < MostOpposed) return false;
    f32 low = 1e9f, high = -1e9f;
    for (const Vec3f& corner : by.corners) {
        const f32 height = onto.HeightOf(corner);
        low = Min(low, height), high = Max(high, height);
    }
    if (low > Side::Touching || high < Side::Touching) return false;

    // Cut the face `by` slightly above the plane of the face `onto`, or slightly above the lowest corner of `by` if
    // that is higher. A cut in the plane itself would miss a face that only touches it.
    low = Max(low, 0.0f);
    const f32 level = low + Min((high - low) / 8, HighestCut);
    size_t nbEnds = 0;
    for (size_t i = 0; i < by.corners.size(); ++i) {
        const Vec3f &a = by.corners[i], &b = by.corners[(i + 1) % by.corners.size()];
        const f32 atA = onto.HeightOf(a) - level, atB = onto.HeightOf(b) - level;
        if ((atA >= 0) == (atB >= 0)) continue;
        if (nbEnds == 2) return false;
        ends[nbEnds++].foot = a + (b - a) * (atA / (atA - atB));
    }
    return nbEnds == 2 && (ends[1].foot - ends[0].foot).GetNorm() >= Shortest;
}

bool Meeting::FindReach() {
    constexpr f32 LeastRoom = 0.004f, LeastReach = 0.002f;
    constexpr f32 PerHeight = 1.1f, PerBreadth = 1.1f; // reach of the shade for each unit of height or breadth
    constexpr f32 PartOfWall = 0.7f;                   // a shade covers no more of a wall than this
    constexpr f32 Full = 0.02f;                        // units; a face that rises less casts a weaker shade
    constexpr f32 OnWall = 0.45f, ByPanel = 0.75f;     // strength of a shade on a wall, and of one cast by a panel
    f32 room = 0;
    for (End& end : ends) end.place = onto.On(end.foot), end.way = away;
    for (const Vec2f& corner : onto.outline) room = Max(room, Dot(corner - ends[0].place, away));
    if (room < LeastRoom) return false;
    if (onto.isCarpet) room = Shades::Farthest; // the ground goes on around it

    const f32 most = Min(Min(by.breadth * PerBreadth, Shades::Farthest), room * (onto.IsGround() ? 1 : PartOfWall));
    const f32 strength = !onto.IsGround() ? OnWall : by.isPanel ? ByPanel : 1;
    // Measure slightly inside the ends, because the face `by` may have no height at its very end.
    const Vec3f inwards = (ends[1].foot - ends[0].foot) * 0.01f;
    for (End& end : ends) {
        const Vec3f from = end.foot + (&end == ends ? inwards : -inwards);
        f32 rise = by.GetRise(from, onto.normal);
        // `rise` is how far the face `by` extends from this end, at a right angle to the line where the faces meet. On
        // a slope, this gives too little at the lower end of an upright face. So measure straight up, too.
        if (onto.IsGround() && by.IsUpright()) rise = Max(rise, by.GetRise(from, VEC3F_UP));
        // Where a wall bends, there may be little ground straight in front of this end, but more to the side. So
        // measure to all corners of the ground.
        if (by.isPanel && by.IsGround())
            for (const Vec3f& corner : by.corners) rise = Max(rise, (corner - from) * onto.normal);
        end.reach = Clamp(rise * PerHeight, LeastReach, Max(most, LeastReach));
        end.strength = strength * Min(rise / Full, 1.0f);
    }
    return true;
}

/// If another panel begins at this end, both shades end along the line halfway between their directions.
void Meeting::JoinNext(End& end, const std::vector<Side>& sides) const {
    constexpr f32 LeastAlike = 0.9f;
    const auto isNext = [&](const Side& other) {
        const Vec3f inside = Min(end.foot - other.min, other.max - end.foot) + VEC3F_ONE * Side::Touching;
        return &other != &by && other.isPanel && other.darkens && other.normal * by.normal > LeastAlike &&
               Min(Min(inside.x, inside.y), inside.z) > 0;
    };
    const auto next = std::ranges::find_if(sides, isNext);
    if (next == sides.end()) return;
    end.goesOn = true;
    const Vec2f middle = away + GetAway(*next);
    end.way = middle * (1 / Dot(middle, away));
}

void Meeting::Lay(const Piece& piece, Shades& shades) const {
    const bool hides = by.stay == Stay::Hides || onto.stay == Stay::Hides;
    const SceneNode& owner = onto.stay == Stay::Hides ? *onto.node : *by.node;
    shades.Lay(onto, piece, owner, hides ? Stay::Hides : Stay::Put);
}

/// If one end reaches farther than the other, the shade is cut into slices. As two large triangles, it would end in a
/// hard line.
void Meeting::LayAlong(Shades& shades) const {
    constexpr f32 Same = 0.001f;
    constexpr s32 NbSlices = 16;
    const bool isWiderAtEnd = ends[1].reach > ends[0].reach;
    const End &wide = ends[isWiderAtEnd], &narrow = ends[!isWiderAtEnd];
    const auto cut = [&](s32 slice, f32 along) {
        const Spot from = wide.At(wide.way, along), to = narrow.At(narrow.way, along);
        const f32 part = f32(slice) / NbSlices;
        return Spot{from.place + (to.place - from.place) * part, along, std::lerp(from.strength, to.strength, part)};
    };
    if (wide.reach - narrow.reach < Same)
        return Lay({cut(0, 0), cut(NbSlices, 0), cut(NbSlices, 1), cut(0, 1)}, shades);
    for (s32 slice = 0; slice < NbSlices; ++slice) {
        const Spot near = cut(slice, 0), far = cut(slice + 1, 1);
        Lay({near, cut(slice + 1, 0), far}, shades);
        Lay({near, far, cut(slice, 1)}, shades);
    }
}

/// Adds the round end of the shade, beyond the end of the line where the faces meet. It is a quarter of a circle, made
/// of slices that get weaker. On the ground around a box, it is half of that; the box's next side adds the rest.
void Meeting::LayAround(const End& end, const End& other, Shades& shades) const {
    Vec2f aside = end.place - other.place;
    aside *= 1 / Length(aside);
    const bool isShared = onto.IsGround() && !by.isPanel;
    const s32 nbSteps = isShared ? 1 : 4;
    const f32 turn = Pi / (isShared ? 4 : 2) / f32(nbSteps);
    for (s32 step = 0; step < nbSteps; ++step) {
        const auto turned = [&](s32 to) {
            return end.At(away * ExactCos(turn * f32(to)) + aside * ExactSin(turn * f32(to)), 1);
        };
        Spot middle = end.At(away, 0);
        if (!isShared) middle.strength *= 1 - (f32(step) + 0.5f) / f32(nbSteps);
        Lay({middle, turned(step), turned(step + 1)}, shades);
    }
}
