#include "Occluder_Z.h"
#include "Camera_Z.h"
#include <algorithm>

namespace {

constexpr f32 Epsilon = 1e-6f;

Vec2f Unit(const Vec2f& v) { return v * InvSqrt(Dot(v, v)); }

/// Finds where two lines cross: `onA` and `onB` are the distances along the lines, in lengths of their direction
/// vectors. False when the lines are parallel.
bool LineVsLine(const Vec2f& a, const Vec2f& alongA, const Vec2f& b, const Vec2f& alongB, f32& onA, f32& onB) {
    const f32 turn = Cross(alongA, alongB);
    if (Abs(turn) <= Epsilon) return false;
    onA = Cross(b - a, alongB) / turn;
    onB = Cross(b - a, alongA) / turn;
    return true;
}

/// Finds where a point of the ground appears on the screen line: 0 is on the view's first ray, 1 on its last. The
/// screen line is a straight line across the view, near the apex (the eye). False when the point isn't in front of the
/// apex.
/// On a map with z pointing up, the rays of a view run clockwise: the Cross of each with the next is negative.
bool GetPosEcran(const OccludedFrustum_Z& view, const Vec2f& point, f32& position) {
    const Vec2f ray = point - view.Points[0];
    const f32 turn = Cross(ray, view.ScreenDirection);
    if (turn >= -Epsilon) return false;
    position = Cross(view.ScreenOrigin - view.Points[0], ray) / turn;
    return true;
}

void SetScreen(OccludedFrustum_Z& view, const Vec2f& first, const Vec2f& last) {
    const Vec2f toFirst = Unit(first - view.Points[0]), toLast = Unit(last - view.Points[0]);
    view.ScreenOrigin = view.Points[0] + toFirst;
    view.ScreenDirection = toLast - toFirst;
}

/// Closes the outline, and computes the values that depend on its points.
void Finish(OccludedFrustum_Z& view) {
    const s32 nbPoints = view.NbPoints;
    view.Points[nbPoints] = view.Points[0];
    for (s32 i = 0; i < nbPoints; ++i) {
        view.Edges[i] = view.Points[i + 1] - view.Points[i];
        view.FromApex[i] = view.Points[i] - view.Points[0];
        if (i > 0 && !GetPosEcran(view, view.Points[i], view.ScreenPos[i])) view.ScreenPos[i] = 0.0f;
    }
    view.ScreenPos[0] = view.ScreenPos[1] = 0.0f;
    view.ScreenPos[nbPoints - 1] = 1.0f;
}

/// Sets `view` to everything that the camera would see without walls.
void SetView(OccludedFrustum_Z& view, const Camera_Z& camera) {
    Frustrum2D_Z outline;
    camera.GetFrustrum2D(outline);
    view.Eye = camera.GetPosition();
    view.Direction = Unit({camera.GetDirection().x, camera.GetDirection().z});
    view.NbPoints = outline.Count;
    std::copy_n(outline.Points, outline.Count + 1, view.Points);
    // A view that is tilted sideways can have a corner that bends the outline inwards. Drop the first such corner.
    for (s32 i = 1; i < view.NbPoints; ++i) {
        if (Cross(view.Points[i] - view.Points[i - 1], view.Points[i + 1] - view.Points[i]) <= 0.0f) continue;
        std::copy(view.Points + i + 1, view.Points + view.NbPoints + 1, view.Points + i);
        --view.NbPoints;
        break;
    }
    SetScreen(view, view.Points[1], view.Points[view.NbPoints - 1]);
    Finish(view);
}

/// Adds a point to the outline. If the last three points are then almost in a straight line, drops the middle one.
/// Also raises `depth` to the point's distance along the view direction, if that is greater.
void AddPtInFrs(OccludedFrustum_Z& view, const Vec2f& point, f32& depth) {
    constexpr f32 Straight = 0.99f; // cosine
    depth = Max(depth, Dot(view.Direction, point - view.Points[0]));
    if (view.NbPoints == OccludedFrustum_Z::MaxPoints) return;
    const Vec2f step = point - view.Points[view.NbPoints - 1];
    if (Dot(step, step) < Epsilon * Epsilon) return;
    view.Points[view.NbPoints++] = point;
    if (view.NbPoints < 3) return;
    const Vec2f* last = view.Points + view.NbPoints - 1;
    if (Dot(Unit(last[-1] - last[-2]), Unit(last[0] - last[-1])) <= Straight) return;
    view.Points[view.NbPoints - 2] = point;
    --view.NbPoints;
}

} // namespace

// ---- The record

/// The zones, the zone lists of nodes, unused bytes. Each of the last two begins with its length.
void Occluder_Z::Load(DataReader_Z& in) {
    SplineZone_Z::Load(in);
    LoadArray(in, zoneLists, 4, &DataReader_Z::U32);
    in.Skip(u32(in.Count(1)));
    for (const Zone& zone : zones) {
        s32 portal = zone.FirstPortal;
        for (s32 i = 0; i < zone.NbSides; ++i) {
            if (!(GetKind(zone, i) & Passage)) continue;
            if (portal >= portals.GetSize() || portals[portal].Neighbour >= zones.GetSize())
                in.Fail("a passage to nowhere");
            ++portal;
        }
    }
    const bool room =
        places.SetSize(points.GetSize()) && visitedZones.SetSize(zones.GetSize()) && doneEdges.SetSize(edges.GetSize());
    if (!room) in.FailForRoom();
    if (in.IsFailed()) Clean();
}

std::span<const Occluder_Z::Portal> Occluder_Z::GetPortals(const Zone& zone) const {
    size_t count = 0;
    for (s32 i = 0; i < zone.NbSides; ++i) count += GetKind(zone, i) & Passage;
    return {portals.begin() + (count ? zone.FirstPortal : 0), count};
}

void Occluder_Z::Clean() {
    SplineZone_Z::Clean();
    zoneLists.Flush();
    places.Flush();
}

bool Occluder_Z::IsListOccluded(u32 list, const BitArray_Z& hiddenZones) const {
    const u32 size = u32(zoneLists.GetSize());
    if (list == 0 || list >= size) return false;
    const u32 count = zoneLists[s32(list)];
    if (count == 0 || count >= size - list) return false;
    for (u32 i = 1; i <= count; ++i) {
        const u32 bit = zoneLists[s32(list + i)];
        if (bit >= u32(hiddenZones.GetSize()) || !hiddenZones.GetBit(s32(bit))) return false;
    }
    return true;
}

// ---- What the camera sees

f32 Occluder_Z::Occlusion(const Camera_Z& camera, OccludedFrustum_Z& out, BitArray_Z& hiddenZones) {
    OccludedFrustum_Z view;
    SetView(view, camera);
    out = view;
    const s32 zone = GetZone(view.Eye);
    if (zone < 0) return -1.0f;
    if (view.NbPoints < 3 || Cross(view.FromApex[1], view.FromApex[view.NbPoints - 1]) >= 0.0f) {
        // The view isn't a fan, for example when the camera looks straight down: hide nothing.
        hiddenZones.ClearAllBits();
        return 0.0f;
    }

    visitedZones.ClearAllBits();
    doneEdges.ClearAllBits();
    ForgetPlaces();
    Walls walls;
    GetFrustrumOccludeSegment(view, zone, walls);
    const bool cut = walls.GetSize() > 0 && walls.GetSize() < MaxWalls;
    f32 distance = camera.GetFarClip();
    if (cut) {
        const f32 rise = camera.GetDirection().y;
        distance = GetOccludedFrustrum(out, view, walls) * InvSqrt(1.0f - rise * rise);
        ForgetPlaces();
    }
    hiddenZones.SetAllBits();
    hiddenZones.ClearBit(0);
    for (s32 i = 0; i < zones.GetSize(); ++i)
        if (visitedZones.GetBit(i) && (!cut || IsZoneInFrustrum(out, zones[i]))) hiddenZones.ClearBit(i + FirstZoneBit);
    return distance;
}

/// Whether a wall hides what is behind it: its front must face the camera, and it must be too high to see over. A wall
/// farther away than `Far` counts as high enough.
static bool Hides(const Vec3f& eye, const Vec3f& from, const Vec3f& to) {
    constexpr f32 Far = 50.0f, Slope = 0.1f;
    const Vec2f here(eye.x, eye.z), a = Vec2f(from.x, from.z) - here, b = Vec2f(to.x, to.z) - here;
    if (Cross(a, b) <= Epsilon) return false;
    const Vec2f middle = (a + b) * 0.5f;
    const f32 distance = std::sqrt(Dot(middle, middle));
    return distance > Far || Min(from.y, to.y) - eye.y > Slope * Max(distance, 1.0f);
}

/// Goes through the passages in view and gathers the walls.
void Occluder_Z::GetFrustrumOccludeSegment(const OccludedFrustum_Z& view, s32 startZone, Walls& walls) {
    StaticArray_Z<u16, 1024> pending;
    pending.Add(u16(startZone));
    visitedZones.SetBit(startZone);
    while (pending.GetSize() > 0) {
        const Zone& zone = zones[pending[pending.GetSize() - 1]];
        pending.Remove(pending.GetSize() - 1);
        s32 nextPortal = zone.FirstPortal;
        for (s32 i = 0; i < zone.NbSides; ++i) {
            const Side side = GetSide(zone, i);
            const u32 kind = GetKind(zone, i);
            const s32 portal = kind & Passage ? nextPortal++ : -1;
            if (doneEdges.GetBit(side.Edge)) continue;
            if (!(zone.Flags & KeepsEdges)) doneEdges.SetBit(side.Edge);
            const Vec2f from = OnGround(side.From), to = OnGround(side.To);
            if (!IsSegInFrs(view, from, GetPlace(view, side.From), to, GetPlace(view, side.To))) continue;

            bool isWall = kind & Wall;
            if (portal >= 0) {
                const u16 neighbour = portals[portal].Neighbour;
                if (!visitedZones.GetBit(neighbour)) pending.Add(neighbour);
                visitedZones.SetBit(neighbour);
                isWall = zones[neighbour].Flags & Closed;
            }
            if (isWall && walls.GetSize() < MaxWalls && Hides(view.Eye, points[side.From], points[side.To]))
                walls.Add({{to, from}});
        }
    }
}

/// The distance from the apex to the wall along a unit ray. The wall counts as endless.
f32 Occluder_Z::WallSegment::DistanceAt(const OccludedFrustum_Z& view, const Vec2f& ray) const {
    constexpr f32 Nowhere = 1e10f;
    f32 distance, onWall;
    const bool meets = LineVsLine(view.Points[0], ray, Ends[0], Ends[1] - Ends[0], distance, onWall);
    return meets && distance >= 0.0f ? distance : Nowhere;
}

/// Finds where the wall begins and ends on the screen line.
void Occluder_Z::WallSegment::Project(const OccludedFrustum_Z& view) {
    f32 keys[2];
    for (s32 end = 0; end < 2; ++end) {
        if (GetPosEcran(view, Ends[end], keys[end])) continue;
        // This end lies behind the apex: the wall leaves the view on one of its sides.
        f32 onWall, onRay;
        const bool atFirst = LineVsLine(Ends[0], Ends[1] - Ends[0], view.Points[0], view.FromApex[1], onWall, onRay) &&
                             onWall >= Epsilon && onWall <= 1.0f - Epsilon && onRay >= Epsilon;
        keys[end] = atFirst ? 0.0f : 1.0f;
    }
    First = Min(keys[0], keys[1]);
    Last = Max(keys[0], keys[1]);
}

/// Cuts the walls where they leave the view at its far end.
void Occluder_Z::ClipWalls(const OccludedFrustum_Z& view, Walls& walls) {
    const s32 last = view.NbPoints - 1;
    for (s32 i = 1; i < last; ++i)
        for (WallSegment& wall : walls) {
            const Vec2f along = wall.Ends[1] - wall.Ends[0];
            f32 onWall, onEdge;
            if (!LineVsLine(wall.Ends[0], along, view.Points[i], view.Edges[i], onWall, onEdge)) continue;
            if (onWall < 0.0f || onWall > 1.0f || onEdge < 0.0f || onEdge > 1.0f) continue;
            const s32 outside = IsPtInFrs(view, wall.Ends[0]).Inside ? 1 : 0;
            wall.Ends[outside] = wall.Ends[0] + along * onWall;
        }
}

/// Adds the view's own far end to the walls, and sorts them along the screen line so that they leave no gap in it.
std::span<const Occluder_Z::WallSegment> Occluder_Z::SortWalls(const OccludedFrustum_Z& view, Walls& walls) {
    const s32 farEnd = walls.GetSize();
    for (s32 i = 1; i < view.NbPoints - 1; ++i) walls.Add({{view.Points[i], view.Points[i + 1]}});
    for (WallSegment& wall : walls) wall.Project(view);
    walls[farEnd].First = 0.0f;
    walls[walls.GetSize() - 1].Last = 1.0f;
    WallSegment* const begin = walls.begin();
    // Drops walls that have no width, and those whose ends are NaN.
    WallSegment* const end =
        std::remove_if(begin, walls.end(), [](const WallSegment& w) { return !(w.First < w.Last); });
    std::sort(begin, end, [](const WallSegment& a, const WallSegment& b) { return a.First < b.First; });
    f32 covered = 0.0f;
    for (WallSegment* wall = begin; wall < end; ++wall) {
        wall->First = Min(wall->First, covered);
        covered = Max(covered, wall->Last);
    }
    return {begin, end};
}

/// Cuts the view off at the nearest walls. Answers how far the rest of the view reaches, plus a margin of one unit.
f32 Occluder_Z::GetOccludedFrustrum(OccludedFrustum_Z& out, const OccludedFrustum_Z& view, Walls& walls) {
    ClipWalls(view, walls);
    const std::span<const WallSegment> sorted = SortWalls(view, walls);
    const WallSegment *const begin = sorted.data(), *const end = begin + sorted.size();
    const Vec2f apex = view.Points[0];
    const auto rayAt = [&](f32 s) { return Unit(view.ScreenOrigin + view.ScreenDirection * s - apex); };
    // Walls that meet in a corner are equally near there, so compare them a little further on.
    const auto isNearer = [&](const WallSegment& a, const WallSegment& b, f32 s) {
        constexpr f32 FurtherOn = 1e-4f;
        const Vec2f ray = rayAt(s + FurtherOn);
        return a.DistanceAt(view, ray) < b.DistanceAt(view, ray);
    };
    f32 depth = 0.0f;
    const auto add = [&](const WallSegment& wall, f32 s) {
        AddPtInFrs(out, apex + rayAt(s) * wall.DistanceAt(view, rayAt(s)), depth);
    };

    // Sweep from the first ray to the last along the nearest wall.
    out = view;
    out.NbPoints = 1;
    const WallSegment* current = nullptr;
    for (f32 s = 0.0f, before = -1.0f; s < 1.0f;) {
        const WallSegment* nearest = nullptr;
        for (const WallSegment* wall = begin; wall < end && wall->First <= s; ++wall)
            if (wall->Last > s && wall != current && (!nearest || isNearer(*wall, *nearest, s))) nearest = wall;
        if (!nearest || s == before) {
            out = view; // the walls make no sense: show everything
            for (s32 i = 1; i < out.NbPoints; ++i) depth = Max(depth, Dot(out.Direction, out.Points[i] - apex));
            return 1.0f + depth;
        }
        before = s;
        current = nearest;
        add(*current, s);

        // Follow this wall to its end, or to where another wall begins in front of it.
        f32 next = Min(current->Last, 1.0f);
        for (const WallSegment* wall = current + 1; wall < end && wall->First <= current->Last; ++wall) {
            if (wall->First <= s || !isNearer(*wall, *current, wall->First)) continue;
            next = wall->First;
            break;
        }
        s = next;
        add(*current, s);
    }
    Finish(out);
    return 1.0f + depth;
}

// ---- What is inside a view

Occluder_Z::Place Occluder_Z::IsPtInFrs(const OccludedFrustum_Z& view, const Vec2f& point) {
    f32 position;
    if (view.NbPoints < 3 || !GetPosEcran(view, point, position) || position < 0.0f || position > 1.0f)
        return {-1, false};
    const f32* const positions = view.ScreenPos;
    const s32 after = s32(std::upper_bound(positions + 1, positions + view.NbPoints, position) - positions);
    const s32 sector = Clamp(after - 1, 1, view.NbPoints - 2);
    return {s16(sector), Cross(view.Edges[sector], point - view.Points[sector]) <= Epsilon};
}

/// Whether a wall, a zone's side or a rectangle's edge is seen, at least in part.
bool Occluder_Z::IsSegInFrs(const OccludedFrustum_Z& view, const Vec2f& a, const Place& placeA, const Vec2f& b,
                            const Place& placeB) {
    if (placeA.Inside || placeB.Inside) return true;
    if (placeA.Sector == placeB.Sector && placeA.Sector >= 0) return false;
    // Both ends are out of view: the segment is seen only if it crosses one of the view's rays.
    s32 first = 1, last = view.NbPoints - 1;
    if (placeA.Sector >= 0 && placeB.Sector >= 0) {
        first = Min(placeA.Sector, placeB.Sector);
        last = Max(placeA.Sector, placeB.Sector);
    }
    for (s32 i = first; i <= last; ++i) {
        f32 onSegment, onRay;
        if (LineVsLine(a, b - a, view.Points[0], view.FromApex[i], onSegment, onRay) && onSegment >= 0.0f &&
            onSegment <= 1.0f && onRay >= 0.0f && onRay <= 1.0f + Epsilon)
            return true;
    }
    return false;
}

const Occluder_Z::Place& Occluder_Z::GetPlace(const OccludedFrustum_Z& view, u16 point) {
    Place& place = places[point];
    if (place.Sector == Place::NotTested) place = IsPtInFrs(view, OnGround(point));
    return place;
}

void Occluder_Z::ForgetPlaces() {
    for (Place& place : places) place = {};
}

bool Occluder_Z::IsZoneInFrustrum(const OccludedFrustum_Z& view, const Zone& zone) {
    for (s32 i = 0; i < zone.NbSides; ++i) {
        const Side side = GetSide(zone, i);
        if (IsSegInFrs(view, OnGround(side.From), GetPlace(view, side.From), OnGround(side.To),
                       GetPlace(view, side.To)))
            return true;
    }
    return IsInside(zone, view.Points[0]);
}

bool Occluder_Z::IsOccludedRect(const OccludedFrustum_Z& view, const Vec2f& min, const Vec2f& max) {
    if (Vec2fRect_Z{min, max}.Inside(view.Points[0])) return false;
    const Vec2f corners[4] = {min, {max.x, min.y}, max, {min.x, max.y}};
    Place seen[4];
    for (s32 i = 0; i < 4; ++i) seen[i] = IsPtInFrs(view, corners[i]);
    for (s32 i = 0; i < 4; ++i) {
        const s32 next = (i + 1) & 3;
        if (IsSegInFrs(view, corners[i], seen[i], corners[next], seen[next])) return false;
    }
    return true;
}

bool Occluder_Z::IsOccludedSphere(const OccludedFrustum_Z& view, const Sphere_Z& sphere) {
    const Vec2f centre(sphere.Centre.x, sphere.Centre.z);
    if (IsPtInFrs(view, centre).Inside) return false;
    // With its centre out of view, the sphere is seen only if it touches the outline.
    for (s32 i = 0; i < view.NbPoints; ++i) {
        const Vec2f toCentre = centre - view.Points[i], &edge = view.Edges[i];
        const f32 length2 = Dot(edge, edge);
        const f32 along = length2 > 0.0f ? Clamp(Dot(toCentre, edge) / length2, 0.0f, 1.0f) : 0.0f;
        const Vec2f way = toCentre - edge * along;
        if (Dot(way, way) <= sphere.Radius * sphere.Radius) return false;
    }
    return true;
}
