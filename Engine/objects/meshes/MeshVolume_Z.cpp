/*
 * Loads the volume that casts a mesh's shadow, and computes which way the shadow falls. Load keeps
 * the arrays only if each index finds its target. GetExtrusionDir reads info.chosenOmnis, so the
 * node's lights must be chosen first.
 */
#include "MeshVolume_Z.h"
#include "DataReader_Z.h"
#include "DrawInfo_Z.h"
#include "Node_Z.h"

/// The indices of three vertices, and 20 bytes that aren't used.
static MeshVolume_Z::Face LoadFace(DataReader_Z& in) {
    MeshVolume_Z::Face face{{in.U32(), in.U32(), in.U32()}, 0.0f};
    in.Skip(20);
    return face;
}

/// Vertices, 16-byte records for other consoles, faces, edges.
void MeshVolume_Z::Load(DataReader_Z& in) {
    LoadArray(in, Vertices, 16, &DataReader_Z::V4);
    in.Skip(u32(in.Count(16)) * 16);
    LoadArray(in, Faces, 32, LoadFace);
    LoadArray(in, Edges, 16, [](DataReader_Z& from) {
        return Edge{{from.U32(), from.U32()}, {from.U32(), from.U32()}};
    });

    const u32 nbVertices = u32(Vertices.GetSize()), nbFaces = u32(Faces.GetSize());
    for (const Face& face : Faces)
        for (u32 vertex : face.Vertices)
            if (vertex >= nbVertices) in.Fail("a shadow face without its vertex");
    for (const Edge& edge : Edges)
        if (Max(edge.Faces[0], edge.Faces[1]) >= nbFaces || Max(edge.Vertices[0], edge.Vertices[1]) >= nbVertices)
            in.Fail("a shadow edge without its face or vertex");
    // One bad index drops all three arrays, so no face or edge is left that refers to something
    // absent.
    if (in.IsFailed()) *this = {};
}

Vec4f MeshVolume_Z::GetExtrusionDir(DrawInfo_Z& info) {
    Vec3f sum = VEC3F_NULL;
    for (const OmniStruct_Z* light : info.chosenOmnis) {
        const f32 distance2 = light->position.GetNorm2();
        // Full weight up to the start distance, none from the end on, and linear in the squared
        // distance between them: with start2 4 and an end squared of 20, a distance2 of 12 gives 1
        // - 8 / 16 = 0.5.
        const f32 weight = Clamp(1.0f - light->inverseRange2 * (distance2 - light->start2), 0.0f, 1.0f);
        sum -= light->position * (InvSqrt(distance2) * weight);
    }
    constexpr f32 NoDirection2 = 1e-4f;
    if (sum.GetNorm2() < NoDirection2) return Vec4f(info.node->GetInverseRotationMatrix() * VEC3F_DOWN, 1.0f);
    sum.Normalize();
    return Vec4f(sum, 0.0f);
}
