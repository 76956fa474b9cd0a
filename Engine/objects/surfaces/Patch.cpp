#include "Patch.h"

template <size_t N>
static void LoadIndices(DataReader_Z& in, u16 (&indices)[N]) {
    for (u16& index : indices) index = in.U16();
}

void Edge_Z::Load(DataReader_Z& in) {
    LoadIndices(in, Ends);
    LoadIndices(in, Inner);
}

///   0 flags              64 box                   160 second texture coordinates
///   2 (cache slot)      128 (unused)              168 list of zones
///   4 edges             136 colours               170 neighbour list
///  12 (material)        144 normals               172 material animation
///  16 sphere            152 texture coordinates
///  32 cone: apex, near, axis, cosine
/// Fields in brackets are skipped.
void Patch::Load(DataReader_Z& in) {
    Flags = in.U16();
    in.Skip(2);
    LoadIndices(in, Edges);
    in.Skip(4);
    Sphere.Load(in);
    Cone = {.Apex = in.V3(), .Near = in.F32(), .Axis = in.V3(), .Cosine = in.F32()};
    Box.Load(in);
    in.Skip(8);
    LoadIndices(in, Colors);
    LoadIndices(in, Normals);
    for (auto& set : Coordinates) LoadIndices(in, set);
    ZoneList = in.U16();
    NeighbourList = in.U16();
    MaterialAnim.Load(in);
}

/// Sphere, flags, edge, 8 bytes unused.
void SurfaceCurve_Z::Load(DataReader_Z& in) {
    Sphere.Load(in);
    Flags = in.U32();
    Edge = in.U32();
    in.Skip(8);
}

/// Sphere, flags, left and right child, 8 bytes unused.
void WallNode_Z::Load(DataReader_Z& in) {
    Sphere.Load(in);
    Flags = in.U32();
    for (s16& child : Children) child = in.S16();
    in.Skip(8);
}
