#include "Mesh_Z.h"
#include "Node_Z.h"

Mesh_Z* Mesh_Z::Of(const Node_Z* node) {
    return ShownBy(node, MESH_Z) ? static_cast<Mesh_Z*>(node->UseObject()) : nullptr;
}

Mesh_Z::Mesh_Z() {
    geometryType = MESH_Z;
    EnableFlag(ObjectFlag::Mesh);
}

/// Skips what only consoles without display lists use: texture coordinates, normals, strips (indices, material, a
/// word), with ObjectFlag::SkinMesh a name for each strip, and extensions.
static void SkipStrips(DataReader_Z& in, bool areNamed) {
    in.SkipArray(8);
    in.SkipArray(12);
    const s32 nbStrips = in.Count(12);
    for (s32 i = 0; i < nbStrips; ++i) in.SkipArray(2), in.Skip(8);
    if (areNamed) in.Skip(4 * u32(nbStrips));
    for (s32 left = in.Count(4); left > 0; --left) in.SkipArray(8);
}

/// The record of Points_Z, strips, then the arrays and numbers in the order of this function.
void Mesh_Z::Load(DataReader_Z& in) {
    Points_Z::Load(in);
    SkipStrips(in, HasFlag(ObjectFlag::SkinMesh));
    LoadArray(in, materials, 4);
    fade.In = in.F32();
    fade.Cut = in.F32();
    shadowSize = in.S32();
    in.Skip(12);
    LoadArray(in, primitives.Spheres, SphereCol_Z::FileSize);
    LoadArray(in, primitives.Boxes, BoxCol_Z::FileSize);
    LoadArray(in, primitives.Cylinders, CylindreCol_Z::FileSize);
    tree.Load(in);
    LoadArray(in, colVertices, Vec3f_S16_Z::FileSize, [](DataReader_Z& from) {
        return Vec3f_S16_Z{from.S16(), from.S16(), from.S16()};
    });

    if (!tree.Fits(colVertices.GetSize(), materials.GetSize())) in.Fail("a triangle without its vertex or material");
    if (!in.IsFailed()) return;
    Clean();
    fade = {};
    shadowSize = 0;
}

void Mesh_Z::EndLoad() {
    Points_Z::EndLoad();
    UpdateLinks(materials);
}

void Mesh_Z::EndLoadLinks() {
    Points_Z::EndLoadLinks();
    UpdateLinks(materials);
}

void Mesh_Z::Clean() {
    // Keep the fade-out distance, which LoadLinks has read: Points_Z::Clean sets it to 0.
    const f32 kept = fadeOut;
    Points_Z::Clean();
    fadeOut = kept;
    materials.Flush();
    primitives.Flush();
    tree.Flush();
    colVertices.Flush();
}

bool Mesh_Z::MarkHandles() {
    if (!Points_Z::MarkHandles()) return false;
    for (const Link_Z<Material_Z>& material : materials) material.MarkHandles();
    return true;
}

void Mesh_Z::Draw(DrawInfo_Z& info, ObjectDatas_Z* data) { fade.Apply(info, *this, data); }

void MeshData_Z::Load(DataReader_Z& in) {
    ObjectDatas_Z::Load(in);
    volume.Load(in);
}

ObjectDatas_ZHdl MeshData_Z::Clone(const Object_ZHdl& object) {
    const Handle_Z<MeshData_Z> copy(ObjectDatas_Z::Clone(object));
    MeshData_Z* data = copy.Get();
    if (!data) return {};
    data->volume = volume;
    // When the heap is full, the copy may lack vertices or faces to which others refer. It then casts no shadow.
    if (data->volume.Vertices.GetSize() < volume.Vertices.GetSize() ||
        data->volume.Faces.GetSize() < volume.Faces.GetSize())
        data->volume = {};
    return copy;
}
