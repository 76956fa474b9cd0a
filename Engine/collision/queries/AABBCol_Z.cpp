#include "AABBCol_Z.h"
#include "ColTriangleCache_Z.h"
#include "Globals_Z.h"
#include "Material_Z.h"
#include "Node_Z.h"
#include "OverlapTests.h"
#include "SweepTests.h"

/// Minimum, children, maximum, first triangle, number of triangles. The children are the two halves of one word, the
/// first in the low half. Each half is the child's index plus 1; a leaf has 0. Only leaves have triangles.
static AABBCol_Z::Node LoadNode(DataReader_Z& in) {
    AABBCol_Z::Node node{};
    node.Min = in.V3();
    const u32 children = in.U32();
    node.Max = in.V3();
    node.FirstTriangle = in.U16();
    node.NbTriangles = in.U16();
    if (children) {
        node.Child[0] = u16(children - 1);
        node.Child[1] = u16((children >> 16) - 1);
        node.FirstTriangle = node.NbTriangles = 0;
    }
    return node;
}

/// Triangles, tree nodes.
void AABBCol_Z::Load(DataReader_Z& in) {
    LoadArray(in, triangles, 8, [](DataReader_Z& from) {
        return Triangle{from.U16(), from.U16(), from.U16(), from.U16()};
    });
    LoadArray(in, nodes, 32, LoadNode);
    for (const Node& node : nodes)
        if (node.FirstTriangle + node.NbTriangles > triangles.GetSize())
            in.Fail("a leaf of triangles that aren't there");
    if (!IsSound()) in.Fail("a box tree that runs in circles or out");
    if (in.IsFailed()) Flush();
}

/// Whether every search from the root is safe: it stays in the tree, its stack is large enough, and it doesn't visit
/// more nodes than there are.
bool AABBCol_Z::IsSound() const {
    StaticArray_Z<u16, MaxDepth> open;
    if (!nodes.IsEmpty()) open.Add(0);
    for (s32 seen = 0; open.GetSize() > 0; ++seen) {
        const u16 index = open[open.GetSize() - 1];
        open.Remove(open.GetSize() - 1);
        if (seen == nodes.GetSize()) return false;
        if (nodes[index].Child[0] == 0 && nodes[index].Child[1] == 0) continue;
        for (const u16 child : nodes[index].Child)
            if (child <= index || child >= nodes.GetSize() || open.Add(child) < 0) return false;
    }
    return true;
}

bool AABBCol_Z::Fits(s32 nbVertices, s32 nbMaterials) const {
    for (const Triangle& t : triangles)
        if (Max(t.A, Max(t.B, t.C)) >= nbVertices || t.Material >= nbMaterials) return false;
    return true;
}

// ---- Queries

namespace {

/// Answers the flags of a triangle if the query selects it, otherwise 0. Remembers the last answer, since neighbouring
/// triangles mostly have the same material.
class TriangleFilter {
public:
    explicit TriangleFilter(const AABBCol_Z::Selection& selection) : selection(selection) {}

    u32 operator()(const AABBCol_Z::Triangle& triangle) {
        if (triangle.Material == last) return flags;
        last = triangle.Material;
        const Material_Z* material = selection.Materials[last].Get();
        return flags = material && selection.Masks.Selects(material->GetColFlag()) ? material->GetColFlag() : 0;
    }

private:
    const AABBCol_Z::Selection& selection;
    s32 last = -1;
    u32 flags = 0;
};

/// Whether a segment enters a box, widened by `margin`, before the nearest hit so far.
class BoxOnWay {
public:
    BoxOnWay(const Segment_Z& way, f32 margin, const CollisionReport_Z& report)
        : length(way.Length), report(report), fromMin(way.Origin + VEC3F_ONE * margin),
          fromMax(way.Origin - VEC3F_ONE * margin),
          pace(GetPace(way.Direction.x), GetPace(way.Direction.y), GetPace(way.Direction.z)) {}

    bool operator()(const AABBCol_Z::Node& node) const {
        const Vec3f a = Scale(node.Min - fromMin), b = Scale(node.Max - fromMax), in = Min(a, b), out = Max(a, b);
        return Max(Max(in.x, in.y), Max(in.z, 0.0f)) <= Min(Min(out.x, out.y), Min(out.z, Min(length, report.Dist)));
    }

private:
    /// The distance along the segment per unit of an axis. `direction` is the segment's direction along that axis. The
    /// result is finite even when `direction` is 0, because infinity times 0 isn't a number.
    static f32 GetPace(f32 direction) { return 1 / (Abs(direction) > 1e-20f ? direction : 1e-20f); }
    Vec3f Scale(const Vec3f& v) const { return {v.x * pace.x, v.y * pace.y, v.z * pace.z}; }

    f32 length;
    const CollisionReport_Z& report;
    Vec3f fromMin, fromMax;
    Vec3f pace; ///< distance along the segment per unit of each axis
};

struct BoxInSphere {
    const Sphere_Z& sphere;

    bool operator()(const AABBCol_Z::Node& node) const {
        const Vec3f nearest = Min(Max(sphere.Centre, node.Min), node.Max);
        return (nearest - sphere.Centre).GetNorm2() <= sphere.Radius * sphere.Radius;
    }
};

/// Part of the margin for BoxOnWay: corners are rounded to steps, and a hit may lie a little outside of its triangle.
constexpr f32 BoxSlack = 2 / Vec3f_S16_Z::StepsPerUnit;

} // namespace

/// Calls `visit(index)` for each leaf whose box is touched. Skips the leaves below a node whose box isn't touched.
template <class Touches, class Visit>
void AABBCol_Z::ForLeaves(Touches touches, Visit visit) const {
    if (nodes.IsEmpty()) return;
    u16 open[MaxDepth];
    s32 nbOpen = 0;
    for (u16 index = 0;;) {
        const Node& node = nodes[index];
        if (touches(node)) {
            if (!node.IsLeaf()) {
                open[nbOpen++] = node.Child[0];
                index = node.Child[1];
                continue;
            }
            visit(index);
        }
        if (nbOpen == 0) return;
        index = open[--nbOpen];
    }
}

/// Calls `visit(a, b, c, flags)` for the selected triangles of all leaves whose box is touched.
template <class Touches, class Visit>
void AABBCol_Z::ForTriangles(const Selection& selection, Touches touches, Visit visit) const {
    TriangleFilter select(selection);
    const auto& vertices = selection.Vertices;
    ForLeaves(touches, [&](u16 leaf) {
        for (const Triangle& triangle : GetTriangles(leaf))
            if (const u32 flags = select(triangle))
                visit(vertices[triangle.A].Get(), vertices[triangle.B].Get(), vertices[triangle.C].Get(), flags);
    });
}

bool AABBCol_Z::Intersect(const Segment_Z& segment, const Selection& selection, CollisionReport_Z& report) const {
    bool hit = false;
    ForTriangles(selection, BoxOnWay(segment, BoxSlack, report),
                 [&](const Vec3f& a, const Vec3f& b, const Vec3f& c, u32 flags) {
                     if (SegmentVsTri(segment, a, b, c, report)) report.Flags = flags, hit = true;
                 });
    return hit;
}

bool AABBCol_Z::Intersect(const Capsule_Z& capsule, const Selection& selection, CollisionReport_Z& report) const {
    bool hit = false;
    ForTriangles(selection, BoxOnWay(capsule, capsule.Radius + BoxSlack, report),
                 [&](const Vec3f& a, const Vec3f& b, const Vec3f& c, u32 flags) {
                     if (MovingSphereVsTri(capsule, a, b, c, report)) report.Flags = flags, hit = true;
                 });
    return hit;
}

void AABBCol_Z::Intersects(const Sphere_Z& sphere, const Selection& selection, ColSphereResults& contacts) const {
    ForTriangles(selection, BoxInSphere{sphere}, [&](const Vec3f& a, const Vec3f& b, const Vec3f& c, u32 flags) {
        SphereVsTri(sphere, a, b, c, contacts, flags);
    });
}

void AABBCol_Z::Intersects(Node_Z* node, const Sphere_Z& local, const Sphere_Z& world, const Selection& selection,
                           DynArray_Z<TriangleFlag_Z, 8>& out) const {
    ColTriangleCache_Z& cache = *gData.ColTriangleCache;
    TriangleFilter select(selection);
    const auto toWorld = [&](u16 vertex) { return node->GetWorldMatrix() * selection.Vertices[vertex].Get(); };
    ForLeaves(BoxInSphere{local}, [&](u16 leaf) {
        ColTriangleCache_Z::Chain chain = cache.Find(node, leaf);
        const bool isNew = !chain;
        if (isNew) chain = cache.GetNew(node, leaf, nodes[leaf].NbTriangles);
        for (const Triangle& triangle : GetTriangles(leaf)) {
            if (!chain) return;
            CollisionFastTriangle_Z& fast = *chain;
            ++chain;
            if (isNew) {
                fast.V0 = toWorld(triangle.A), fast.V1 = toWorld(triangle.B), fast.V2 = toWorld(triangle.C);
                fast.ComputeOptims();
            }
            if (const u32 flags = select(triangle)) GatherTriangle(fast, flags, world, out);
        }
    });
}
