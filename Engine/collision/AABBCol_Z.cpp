#include "AABBCol_Z.h"
#include "DataReader_Z.h"

/// Minimum, two children, maximum, two numbers. Children count from 1, the first in the low half of their word; a leaf
/// has none and gives its first triangle and their number instead.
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
    for (s32 i = 0; i < nodes.GetSize(); ++i) {
        const Node& node = nodes[i];
        const s32 low = Min(node.Child[0], node.Child[1]), high = Max(node.Child[0], node.Child[1]);
        if (high > 0 && (low <= i || high >= nodes.GetSize())) in.Fail("a box tree that runs in circles or out");
        if (node.FirstTriangle + node.NbTriangles > triangles.GetSize())
            in.Fail("a leaf of triangles that aren't there");
    }
    if (in.IsFailed()) Flush();
}

bool AABBCol_Z::Fits(s32 nbVertices, s32 nbMaterials) const {
    for (const Triangle& t : triangles)
        if (Max(t.A, Max(t.B, t.C)) >= nbVertices || t.Material >= nbMaterials) return false;
    return true;
}
