/// Draws meshes: display lists, each with its material, and the volume that casts the shadow.
#pragma once

#include "DisplayList_Z.h"
#include "Mesh_Z.h"
#include "StreamList_Z.h"

/// How many numbers a normal and a texture coordinate have in the packed arrays.
inline constexpr s32 PerNormal = 3, PerCoordinate = 2;

class MeshStreamList_Z final : public StreamList_Z {
public:
    void SetStream() override;
    void SetVtxDesc() override;

    // Arrays of the mesh.
    const DynArray_Z<Vec3f_S16_Z>* positions = nullptr;
    const DynArray_Z<s8>* normals = nullptr;
    const DynArray_Z<s16>* coordinates = nullptr;
};

class MeshGC_Z final : public Mesh_Z {
public:
    MeshGC_Z();

    void Load(DataReader_Z& in) override;
    void AfterEndLoad() override;
    void Clean() override;
    void Draw(DrawInfo_Z& info, ObjectDatas_Z* data) override;
    void DrawCastingShadow(DrawInfo_Z& info, ObjectDatas_Z* data) override;

    /// Draws each display list with its material from `drawMaterials`. With ObjectFlag::DeferDraws in `drawFlags`,
    /// opaque lists are deferred, too. `fading`: the whole object is transparent. Answers whether a draw was deferred;
    /// if so, the vertices must stay until the viewport is finished.
    bool DrawWithMaterials(DrawInfo_Z& info, StreamList_Z& vertices, const MaterialLinks& drawMaterials, u32 drawFlags,
                           bool fading);
    const DynArray_Z<s8>& GetPackedNormals() const { return packedNormals; }
    const DynArray_Z<s16>& GetPackedCoordinates() const { return packedCoordinates; }

private:
    /// Triangles of one material.
    struct Part {
        using Relocatable_Z = void;
        DisplayList_Z list;
        /// The index of the material: in the mesh's own list or, for a mesh of a skin, in the skeleton's.
        s32 material = 0;
        Name_Z materialName; ///< used only in a mesh of a skin
    };

    DynArray_Z<s8> packedNormals;      ///< three for each normal; 64 is a length of 1
    DynArray_Z<s16> packedCoordinates; ///< u and v in turn; 1024 is the width or height of the texture
    DynArray_Z<Part> parts;
    MeshStreamList_Z streams;
};

/// Vertices built for one draw; display lists refer to them by index.
class StencilStreamList_Z final : public StreamList_Z {
public:
    void SetStream() override;
    void SetVtxDesc() override;

    const Vec3f* positions = nullptr;
    s32 count = 0;
};

class MeshDataGC_Z final : public MeshData_Z {
public:
    /// The data as an object of this class; null if it is of another class.
    static MeshDataGC_Z* From(ObjectDatas_Z* data);
    /// Prepares the renderer for the shadow volumes of the object being drawn.
    static void BeginVolumes(const DrawInfo_Z& info);
    /// Allocates memory for the shadow volume, and calls DrawVolume with it. The memory is for `edges` edges on the
    /// outline and `faces` faces towards the light. If that is too little, the mesh casts no shadow.
    s32 CastShadow(const Vec3f& back, s32 previous, f32 edges, f32 faces);

    /// Room for the vertices of one draw.
    struct Block {
        Vec3f* vertices;
        s32 limit;
    };
    /// Defers the draws of the shadow volume, and appends them to a chain of linked draws. `previous`: the last draw of
    /// that chain, or -1 to begin a new one. Answers the chain's new last draw.
    /// `back`: points towards the light; its length is the length of the shadow. `silhouette` and `caps` get the
    /// vertices of the volume's sides and ends. If `silhouette` gets full, or `caps` is too small, the mesh casts no
    /// shadow.
    s32 DrawVolume(const Vec3f& back, s32 previous, Block silhouette, Block caps);

private:
    StencilStreamList_Z silhouetteStreams, capStreams;
    DisplayList_Z silhouetteList, capList;
};
