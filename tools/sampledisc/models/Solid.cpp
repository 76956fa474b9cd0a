#include "Solid.h"
#include "Exact_Z.h"
#include "SourceText.h"
#include <algorithm>
#include <map>
#include <numeric>

/// Adds a face with four corners. `rim`: bottom left, top left, top right and bottom right, as seen from outside.
void Solid::AddFace(const std::array<u16, 4>& rim) {
    static constexpr Vec2f Coordinates[] = {{0, 1}, {0, 0}, {1, 0}, {1, 1}};
    Vec3f normal = (positions[rim[3]] - positions[rim[1]]) ^ (positions[rim[2]] - positions[rim[0]]);
    normal.Normalize();
    const u16 first = u16(corners.size());
    for (size_t i = 0; i < rim.size(); ++i) corners.push_back({rim[i], normal, Coordinates[i]});
    strips.push_back({first, u16(first + 1), u16(first + 3), u16(first + 2)});
}

Solid Solid::Box(const Vec3f& size) {
    Solid box;
    for (s32 i = 0; i < 8; ++i)
        box.positions.push_back(Vec3f(i & 1 ? size.x : -size.x, i & 2 ? size.y : -size.y, i & 4 ? size.z : -size.z) /
                                2);
    static constexpr std::array<u16, 4> Faces[] = {{4, 6, 7, 5}, {5, 7, 3, 1}, {1, 3, 2, 0},
                                                   {0, 2, 6, 4}, {6, 2, 3, 7}, {0, 4, 5, 1}};
    for (const std::array<u16, 4>& face : Faces) box.AddFace(face);
    return box;
}

Solid Solid::Sheet(const std::vector<Vec3f>& rim) {
    Solid sheet;
    sheet.positions = rim;
    sheet.isSheet = true;
    const u16 last = u16(rim.size() - 1);
    sheet.AddFace({0, 1, 2, last});
    sheet.AddFace({last, 2, 1, 0});
    return sheet;
}

void Solid::AddArc(Outline& outline, const Vec2f& centre, f32 radius, f32 from, f32 to, s32 sides) {
    const s32 steps = Max(s32(f32(sides) * (to - from) + 0.5f), 1);
    for (s32 i = 0; i <= steps; ++i) {
        const f32 angle = (from + (to - from) * f32(i) / f32(steps)) * FullTurn;
        outline.push_back(centre + Vec2f(ExactSin(angle), -ExactCos(angle)) * radius);
    }
}

Solid Solid::Round(Outline outline, s32 sides) {
    constexpr f32 Nothing = 1e-5f, SmoothCosine = 0.45f;
    const auto way = [&](size_t from, size_t to) {
        return Vec3f(outline[to].x - outline[from].x, outline[to].y - outline[from].y, 0);
    };
    const bool isRing = way(0, outline.size() - 1).GetNorm() < Nothing;
    if (!isRing && outline.front().x > Nothing) outline.insert(outline.begin(), {0, outline.front().y});
    if (!isRing && outline.back().x > Nothing) outline.push_back({0, outline.back().y});
    const size_t nbBands = outline.size() - 1; // a band: the ring of faces between two neighbouring points
    const auto isPole = [&](size_t point) { return outline[point].x <= Nothing; };
    const auto around = [&](f32 out, f32 up, s32 side) {
        const f32 angle = (f32(side) / f32(sides) - 0.5f) * FullTurn;
        return Vec3f(out * ExactSin(angle), up, out * ExactCos(angle));
    };

    Solid solid;
    std::vector<u16> firstPosition;
    std::vector<f32> along = {0};
    std::vector<Vec3f> facing; // the direction that each band faces: x outwards, y upwards
    for (size_t i = 0; i <= nbBands; ++i) {
        firstPosition.push_back(isRing && i == nbBands ? 0 : u16(solid.positions.size()));
        for (s32 side = 0; side < (isRing && i == nbBands ? 0 : isPole(i) ? 1 : sides); ++side)
            solid.positions.push_back(around(outline[i].x, outline[i].y, side));
        if (i == nbBands) break;
        const Vec3f step = way(i, i + 1);
        along.push_back(along.back() + step.GetNorm());
        facing.push_back(Vec3f(step.y, -step.x, 0) * InvSqrt(step.GetNorm2()));
    }

    // Adds the corners of a band at one of its points. If the edge to the neighbouring band is smooth, both have the
    // same normals there.
    const auto addCorners = [&](size_t point, size_t band, size_t neighbour) {
        Vec3f normal = facing[band];
        const Vec3f other = isPole(point) ? Vec3f(-normal.x, normal.y, 0) : facing[neighbour % nbBands];
        const bool soft = isRing || normal * other > SmoothCosine;
        if (soft) normal += other, normal.Normalize();
        for (s32 side = 0; side <= sides; ++side)
            solid.corners.push_back({u16(firstPosition[point] + (isPole(point) ? 0 : side % sides)),
                                     around(normal.x, normal.y, side),
                                     {f32(side) / f32(sides), 1 - along[point] / along.back()}});
        return soft;
    };
    bool goesOn = false;
    for (size_t band = 0; band < nbBands; ++band) {
        if (!goesOn) addCorners(band, band, band + nbBands - 1);
        const s32 upper = s32(solid.corners.size()), lower = upper - sides - 1;
        goesOn = addCorners(band + 1, band, band + 1);
        std::vector<u16>& strip = solid.strips.emplace_back();
        for (s32 side = 0; side <= sides; ++side) strip.insert(strip.end(), {u16(lower + side), u16(upper + side)});
    }
    return solid;
}

void Solid::Transform(const Mat4x4& matrix) {
    Mat4x4 inverse, forNormals;
    Inverse2(matrix, inverse);
    inverse.Transp(forNormals);
    for (Vec3f& position : positions) position = matrix * position;
    for (Corner& corner : corners) {
        corner.normal = forNormals.MulWithoutTrans(corner.normal);
        corner.normal.Normalize();
    }
    if ((matrix.Row(0) ^ matrix.Row(1)) * matrix.Row(2) > 0) return;
    for (std::vector<u16>& strip : strips)
        for (size_t i = 0; i < strip.size(); i += 2) std::swap(strip[i], strip[i + 1]);
}

std::vector<std::array<u16, 3>> Solid::GetTriangles() const {
    std::vector<std::array<u16, 3>> triangles;
    for (const std::vector<u16>& strip : strips)
        for (size_t i = 0; i + 2 < strip.size(); ++i) {
            const auto at = [&](size_t step) { return corners[strip[i + step]].position; };
            const u16 a = at(0), b = at(i % 2 ? 1 : 2), c = at(i % 2 ? 2 : 1);
            if (a != b && b != c && c != a) triangles.push_back({a, b, c});
        }
    return triangles;
}

std::vector<Vec3f> Solid::GetPositionsWithin(f32 depth) const {
    f32 volume = 0, area = 0;
    for (const auto& [a, b, c] : GetTriangles()) {
        const Vec3f across = (positions[b] - positions[a]) ^ (positions[c] - positions[a]);
        volume += (positions[a] - positions[0]) * across / 6;
        area += across.GetNorm() / 2;
    }
    // A thin body can't shrink that much. The most is half the radius of a stick, a third of the radius of a ball, and
    // nothing for a sheet.
    depth = Min(depth, volume / area);

    std::vector<std::vector<Vec3f>> facing(positions.size()); // the normals of the faces at each position
    for (const Corner& corner : corners) {
        std::vector<Vec3f>& known = facing[corner.position];
        if (std::ranges::none_of(known, [&](const Vec3f& normal) { return normal * corner.normal > 0.99f; }))
            known.push_back(corner.normal);
    }
    std::vector<Vec3f> within = positions;
    for (size_t i = 0; i < within.size(); ++i) {
        const Vec3f outwards = std::accumulate(facing[i].begin(), facing[i].end(), VEC3F_NULL);
        // How far a move by `outwards` takes the position away from the faces that meet there. At a sharp tip, that is
        // almost 0. The lower limit, half the length of `outwards`, stops the tip at twice the depth.
        f32 distance = outwards.GetNorm() / 2;
        for (const Vec3f& normal : facing[i]) distance = Max(distance, outwards * normal);
        if (distance > 0) within[i] -= outwards * (depth / distance);
    }
    return within;
}

std::pair<s32, s32> Solid::GetLargestOutline() const {
    std::vector<Vec3f> facing; // the direction that each triangle faces
    std::map<std::pair<u16, u16>, size_t> faceOfEdge;
    std::vector<std::pair<size_t, size_t>> neighbours;
    for (const auto& [a, b, c] : GetTriangles()) {
        const size_t face = facing.size();
        facing.push_back((positions[b] - positions[a]) ^ (positions[c] - positions[a]));
        for (const auto& [from, to] : {std::pair(a, b), std::pair(b, c), std::pair(c, a)}) {
            faceOfEdge[{from, to}] = face;
            if (const auto other = faceOfEdge.find({to, from}); other != faceOfEdge.end())
                neighbours.push_back({face, other->second});
        }
    }

    s32 mostEdges = 0, mostFaces = 0;
    constexpr s32 Steps = 5; // for each coordinate of the light's direction: some 100 directions
    for (s32 i = 0; i < Steps * Steps * Steps; ++i) {
        const Vec3f light = Vec3f(f32(i % Steps), f32(i / Steps % Steps), f32(i / Steps / Steps)) - VEC3F_ONE * 2;
        std::vector<char> isLit;
        for (const Vec3f& normal : facing) isLit.push_back(light * normal > 0);
        const auto isOutline = [&](const auto& pair) { return isLit[pair.first] != isLit[pair.second]; };
        mostEdges = Max(mostEdges, s32(std::ranges::count_if(neighbours, isOutline)));
        mostFaces = Max(mostFaces, s32(std::ranges::count(isLit, 1)));
    }
    return {mostEdges, mostFaces};
}
