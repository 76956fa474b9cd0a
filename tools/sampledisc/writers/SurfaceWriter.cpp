/*
 * Divides sheets into patches with curved edges, collects walls and cling edges beside them, and
 * writes it all as one surface. The Add methods fill shared lists of points and edges, to which
 * patches and curves refer by index, and widen one bounding box. The header, the voxel grid and
 * the lists of neighbours are computed from that state on request, so everything must be added
 * before the header is taken or the surface is written.
 */
#include "SurfaceWriter.h"
#include <algorithm>

// ---- Building

Sheet Sheet::Flat(const Vec3f& a, const Vec3f& b, const Vec3f& c, const Vec3f& d) {
    const auto place = [=](f32 u, f32 v) { return (a * (1 - u) + b * u) * (1 - v) + (d * (1 - u) + c * u) * v; };
    // Each axis sums two opposite sides, so a sheet whose sides aren't parallel still gets one
    // pair of axes. Then down is made perpendicular to right, so that a flat sheet unfolds without
    // distortion.
    Vec3f right = b - a + c - d, down = d - a + c - b;
    right.Normalize();
    down -= right * (down * right);
    down.Normalize();
    // Counts by the longer of two opposite sides: 2.3 units give 2 patches, 2.5 give 3, and a tiny
    // side still gives 1.
    const auto count = [](const Vec3f& p, const Vec3f& q) { return Max(s32(Max(p.GetNorm(), q.GetNorm()) + 0.6f), 1); };
    return {place, [=](f32 u, f32 v) { return Vec2f((place(u, v) - a) * right, (place(u, v) - a) * down); },
            count(b - a, c - d), count(d - a, c - b)};
}

// Answers the first known point within 0.0005 units, or adds this one. Corners that differ only by
// rounding thus get the same index, which UseEdge needs to recognise a shared edge.
u16 SurfaceWriter::UsePoint(const Vec3f& point) {
    constexpr f32 Same = 0.0005f;
    const auto known =
        std::ranges::find_if(points, [&](const Vec3f& p) { return (p - point).GetNorm2() < Same * Same; });
    if (known != points.end()) return u16(known - points.begin());
    points.push_back(point);
    return u16(points.size() - 1);
}

u16 SurfaceWriter::UseEdge(const BezierCurve_Z& curve, bool& reversed) {
    const Edge_Z edge = {{UsePoint(curve.P[0]), UsePoint(curve.P[3])}, {UsePoint(curve.P[1]), UsePoint(curve.P[2])}};
    // Neighbouring patches go round in the same sense, so they run along their common side in
    // opposite directions. The inner points must match too, or two curves with the same ends but
    // different bends would become one. An edge in the same direction doesn't match and is added
    // again.
    const auto known = std::ranges::find_if(edges, [&](const Edge_Z& e) {
        return e.Ends[0] == edge.Ends[1] && e.Ends[1] == edge.Ends[0] && e.Inner[0] == edge.Inner[1] &&
               e.Inner[1] == edge.Inner[0];
    });
    reversed = known != edges.end();
    if (reversed) return u16(known - edges.begin());
    edges.push_back(edge);
    return u16(edges.size() - 1);
}

/// A curve from one point of the sheet to another. It lies on the sheet at both ends, and at one third and two thirds
/// of the way.
static BezierCurve_Z Follow(const Sheet& sheet, const Vec2f& from, const Vec2f& to) {
    Vec3f p[4];
    for (s32 i = 0; i < 4; ++i) {
        const Vec2f at = from + (to - from) * (f32(i) / 3);
        p[i] = sheet.place(at.x, at.y);
    }
    // Solves for the control points that make the cubic pass p[1] at t = 1/3 and p[2] at t = 2/3.
    // On a straight line a = c/3 and b = 2c/3, so the control points come out at c/3 and 2c/3 too.
    const Vec3f a = p[1] - p[0], b = p[2] - p[0], c = p[3] - p[0];
    return {p[0], p[0] + (a * 18 - b * 9 + c * 2) / 6, p[0] + (b * 18 - a * 9 - c * 5) / 6, p[3]};
}

// The order of the cross product decides the side: for the ramp in the header's example, the
// normal runs along (0, 2, -1), so it points up.
static Vec3f GetNormal(const Sheet& sheet, const Vec2f& at) {
    constexpr f32 Near = 0.002f;
    // Measure just inside the rim. There, even a sheet that ends in a point has a width.
    const f32 u = Clamp(at.x, 2 * Near, 1 - 2 * Near), v = Clamp(at.y, 2 * Near, 1 - 2 * Near);
    Vec3f normal =
        (sheet.place(u, v + Near) - sheet.place(u, v - Near)) ^ (sheet.place(u + Near, v) - sheet.place(u - Near, v));
    normal.Normalize();
    return normal;
}

template <class T>
static u16 Append(std::vector<T>& values, const T& value) {
    values.push_back(value);
    return u16(values.size() - 1);
}

void SurfaceWriter::AddPatch(const Sheet& sheet, const Look& look, const Vec2f& from, const Vec2f& to) {
    constexpr f32 Margin = 0.01f;
    // Clockwise as seen from the front. Every patch must keep this order, because UseEdge shares
    // an edge only between patches that run along it in opposite directions.
    const Vec2f corners[4] = {from, {to.x, from.y}, to, {from.x, to.y}};
    const auto onPicture = [&](const Vec2f& at) {
        const Vec2f flat = sheet.unfolded(at.x, at.y);
        return Vec2f(look.covers.x > 0 ? flat.x / look.covers.x : at.x,
                     look.covers.y > 0 ? flat.y / look.covers.y : at.y);
    };
    // The game can't use texture coordinates beyond 32. So subtract the whole repeats of the picture that come before
    // the patch.
    const Vec2f first = onPicture(from), repeat = {std::floor(first.x), std::floor(first.y)};
    const Vec2f middle = (from + to) * 0.5f;
    const Vec3f centre = sheet.place(middle.x, middle.y), normal = GetNormal(sheet, middle);

    PatchRecord record{.patch = {}, .min = centre, .max = centre, .animation = look.animation};
    Patch& patch = record.patch;
    bool isFlat = true;
    for (s32 k = 0; k < 4; ++k) {
        const BezierCurve_Z curve = Follow(sheet, corners[k], corners[(k + 1) % 4]);
        bool reversed;
        patch.Edges[k] = UseEdge(curve, reversed);
        if (reversed) patch.Flags |= u16(Patch::EdgeReversed << k);
        patch.Normals[k] = Append(normals, GetNormal(sheet, corners[k]));
        patch.Colors[k] = Append(colors, look.color);
        // If the first corner is at 5.25, 5 is subtracted and it gets 0.25. All four corners
        // subtract the same whole repeats, so the picture isn't stretched.
        patch.Coordinates[0][k] = patch.Coordinates[1][k] = Append(coordinates, onPicture(corners[k]) - repeat);

        // The corner plus both handles that leave it: an inner control point, which makes the box
        // account for the patch's interior as well.
        const Vec3f inside = curve.P[1] + Follow(sheet, corners[k], corners[(k + 3) % 4]).P[1] - curve.P[0];
        for (const Vec3f& p : {curve.P[0], curve.P[1], curve.P[2], inside}) {
            record.min = Min(record.min, p), record.max = Max(record.max, p);
            isFlat &= Abs((p - centre) * normal) < Margin / 10;
        }
    }
    // With this margin, the boxes of adjoining patches overlap, so rounding can't hide them from
    // GetNeighbours. Waves add room only in height.
    const Vec3f room = {Margin, Margin + look.swell, Margin};
    Enclose(record.min -= room);
    Enclose(record.max += room);
    // The game can skip a patch while the camera is behind its plane if the patch is flat, without waves, and invisible
    // from behind.
    const bool isSkippedFromBehind = isFlat && !look.seenFromBehind && look.swell == 0;
    patch.Cone = {
        .Apex = centre, .Near = isSkippedFromBehind ? Margin : CullCone_Z::NeverCulls, .Axis = -normal, .Cosine = 0};
    if (!isFlat) patch.Flags |= 2 << Patch::SubdivisionShiftU | 2 << Patch::SubdivisionShiftV;
    patches.push_back(record);
}

void SurfaceWriter::AddSheet(const Sheet& sheet, const Look& look) {
    // Computed from whole numbers, so the end of one patch and the start of the next have exactly
    // the same u and v.
    const auto at = [&](s32 x, s32 y) { return Vec2f(f32(x) / f32(sheet.across), f32(y) / f32(sheet.along)); };
    for (s32 y = 0; y < sheet.along; ++y)
        for (s32 x = 0; x < sheet.across; ++x) AddPatch(sheet, look, at(x, y), at(x + 1, y + 1));
}

// Unlike UseEdge, this adds a new edge each time, though its points can be shared with patches.
// The sphere is centred between the ends and reaches the farthest control point, so it contains
// the curve.
SurfaceCurve_Z SurfaceWriter::AddCurve(const BezierCurve_Z& curve, u32 flags) {
    const Edge_Z edge = {{UsePoint(curve.P[0]), UsePoint(curve.P[3])}, {UsePoint(curve.P[1]), UsePoint(curve.P[2])}};
    Sphere_Z around = {(curve.P[0] + curve.P[3]) * 0.5f, 0};
    for (const Vec3f& p : curve.P) {
        around.Radius = Max(around.Radius, (p - around.Centre).GetNorm());
        Enclose(p);
    }
    return {around, flags, Append(edges, edge)};
}

// The extra height goes into the surface's box, not into the wall's sphere: a wall with ends at
// heights 1 and 2 raises the box's top to at least 5.
void SurfaceWriter::AddWall(const BezierCurve_Z& curve) {
    // A wall has no top. The surface's box contains this much of it.
    constexpr f32 Height = 3;
    walls.push_back(AddCurve(curve, 0));
    Enclose(Max(curve.P[0], curve.P[3]) + VEC3F_UP * Height);
}

void SurfaceWriter::AddClingEdge(const BezierCurve_Z& curve, u32 flags) {
    clingEdges.push_back(AddCurve(curve, flags));
}

// ---- Writing

ObjectHeader SurfaceWriter::GetHeader(const std::string& name) const {
    // The box starts inside out, with its minimum above its maximum, so something must have been
    // added before this gives a usable result.
    return {.name = name,
            .type = SURFACE_Z,
            .flags = ObjectFlag::Surface | SceneryFlags,
            .centre = (min + max) * 0.5f,
            .halfExtents = (max - min) * 0.5f};
}

static bool Overlap(const Vec3f& minA, const Vec3f& maxA, const Vec3f& minB, const Vec3f& maxB) {
    const Vec3f size = Min(maxA, maxB) - Max(minA, minB);
    return size.x >= 0 && size.y >= 0 && size.z >= 0;
}

// Compares boxes and not edges, so a patch that meets this one only at a corner is a neighbour
// too.
std::vector<u16> SurfaceWriter::GetNeighbours(size_t patch) const {
    std::vector<u16> found;
    for (size_t i = 0; i < patches.size(); ++i)
        if (i != patch && Overlap(patches[i].min, patches[i].max, patches[patch].min, patches[patch].max))
            found.push_back(u16(i));
    return found;
}

static void WriteCurves(ByteWriter& out, const std::vector<SurfaceCurve_Z>& curves) {
    out.U32(u32(curves.size()));
    for (const SurfaceCurve_Z& c : curves)
        out.V3(c.Sphere.Centre).F32(c.Sphere.Radius).U32(c.Flags).U32(c.Edge).Zeros(8);
}

/// Adds a node for the walls from `first` to just before `last`, and a child node for each half with several walls.
/// Answers the node's number.
static s16 AddWallNode(std::vector<WallNode_Z>& tree, const std::vector<SurfaceCurve_Z>& walls, s32 first, s32 last) {
    // Takes this node's place before the children take theirs, so the root is node 0 and parents
    // precede their children.
    const u16 number = Append(tree, {});
    WallNode_Z node{walls[size_t(first)].Sphere, 0, {}};
    for (s32 i = first; i < last; ++i) node.Sphere += walls[size_t(i)].Sphere;
    // The first half gets the odd wall: three walls give a child node for walls 0 and 1, and wall
    // 2 directly. A single wall becomes the first child, and there is no second.
    const s32 ends[] = {first, (first + last + 1) / 2, last};
    for (s32 side = 0; side < 2; ++side) {
        const s32 count = ends[side + 1] - ends[side];
        if (count < 2) node.Flags |= (count == 0 ? WallNode_Z::NoChild : WallNode_Z::ChildIsWall) << side;
        node.Children[side] = count < 2 ? s16(ends[side]) : AddWallNode(tree, walls, ends[side], ends[side + 1]);
    }
    // Stored by number at the end, since the recursion can move the vector's elements as it grows.
    tree[number] = node;
    return s16(number);
}

static void WriteWallTree(ByteWriter& out, const std::vector<SurfaceCurve_Z>& walls) {
    std::vector<WallNode_Z> tree;
    if (!walls.empty()) AddWallNode(tree, walls, 0, s32(walls.size()));
    out.U32(u32(tree.size()));
    for (const WallNode_Z& n : tree)
        out.V3(n.Sphere.Centre).F32(n.Sphere.Radius).U32(n.Flags).S16(n.Children[0]).S16(n.Children[1]).Zeros(8);
}

static void WriteIndices(ByteWriter& out, std::span<const u16> indices) {
    for (u16 index : indices) out.U16(index);
}

/// Writes a grid of voxels along the axes. Each voxel is at most one unit wide.
ByteWriter SurfaceWriter::WriteIndex() const {
    const Vec3f size = max - min;
    // A size of 2.5 gives 3 voxels of about 0.83 units. The margin around patches keeps every size
    // above 0, so the divisions below are defined.
    const s32 nx = s32(size.x) + 1, ny = s32(size.y) + 1, nz = s32(size.z) + 1;
    const Vec3f counts = {f32(nx), f32(ny), f32(nz)}, step = {size.x / counts.x, size.y / counts.y, size.z / counts.z};
    ByteWriter out;
    std::vector<u16> items;
    out.S32(nx * ny * nz);
    for (s32 voxel = 0; voxel < nx * ny * nz; ++voxel) {
        // x runs fastest, then z, then y. With nx = 3 and nz = 2, voxel 7 is at x = 1, z = 0, y =
        // 1.
        const Vec3f low =
            min + Vec3f(f32(voxel % nx) * step.x, f32(voxel / nx / nz) * step.y, f32(voxel / nx % nz) * step.z);
        // A voxel stores where its run of patches begins and how long it is. A patch that reaches
        // into several voxels is listed for each.
        const size_t first = items.size();
        for (size_t i = 0; i < patches.size(); ++i)
            if (Overlap(patches[i].min, patches[i].max, low, low + step)) items.push_back(u16(i));
        out.U16(u16(first)).U16(u16(items.size() - first));
    }
    WriteIndices(out.U32(u32(items.size())), items);
    out.Zeros(48).M44(Mat4x4::Identity()).V3(size * 0.5f).Zeros(4).V3(counts - VEC3F_ONE * 0.001f).Zeros(4);
    out.V3((min + max) * 0.5f).Zeros(20).V3({1 / step.x, 1 / step.y, 1 / step.z}).Zeros(4);
    return out.S32(nx * nz).S32(nx).S32(ny).S32(nz).U32(u32(patches.size()));
}

SurfaceWriter::operator ByteWriter() const {
    std::vector<u16> lists = {0}; // position 0 stands for no list
    // A list is its length followed by its entries, and its position is that of the length. A
    // first list {1, 4} makes {0, 2, 1, 4} and gets position 1; the next one gets 4.
    const auto addList = [&](const std::vector<u16>& list) {
        if (list.empty()) return u16(0);
        const u16 position = Append(lists, u16(list.size()));
        lists.insert(lists.end(), list.begin(), list.end());
        return position;
    };

    ByteWriter out;
    out.V3s(points).Zeros(12); // no point records, no morph targets
    WriteCurves(out, walls);
    WriteWallTree(out, walls);
    out.U32(u32(patches.size()));
    for (size_t i = 0; i < patches.size(); ++i) {
        const PatchRecord& record = patches[i];
        const Patch& p = record.patch;
        const Vec3f centre = (record.min + record.max) * 0.5f, half = (record.max - record.min) * 0.5f;
        WriteIndices(out.U16(p.Flags).Zeros(2), p.Edges);
        out.Zeros(4).V3(centre).F32(half.GetNorm());
        out.V3(p.Cone.Apex).F32(p.Cone.Near).V3(p.Cone.Axis).F32(p.Cone.Cosine);
        out.V3({1, 0, 0}).F32(centre.x).V3({0, 1, 0}).F32(centre.y).V3({0, 0, 1}).F32(centre.z);
        out.V3(half).F32(half.GetNorm()).Zeros(8);
        for (const auto* indices : {&p.Colors, &p.Normals, &p.Coordinates[0], &p.Coordinates[1]})
            WriteIndices(out, *indices);
        out.U16(addList(record.zones));
        out.U16(addList(GetNeighbours(i))).Link(record.animation);
    }
    out.U32(u32(edges.size()));
    for (const Edge_Z& edge : edges) WriteIndices(out, edge.Ends), WriteIndices(out, edge.Inner);
    out.V3s(normals).V3s(colors).V2s(coordinates);
    // Must come after the loop over the patches, which fills these lists.
    WriteIndices(out.U32(u32(lists.size())), lists);
    WriteCurves(out, clingEdges);
    return indexed && !patches.empty() ? out.U8(1).Append(WriteIndex()) : out.U8(0);
}
