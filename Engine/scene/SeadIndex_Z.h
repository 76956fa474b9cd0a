/// Finds the patches of a surface near a sphere or along a line. It is a rotated grid of voxels, each with a list of
/// the patches that touch it. A query allocates nothing and finds each patch once.
#pragma once

#include "BitArray_Z.h"
#include "Segment_Z.h"
#include "Sphere_Z.h"
#include <span>

class DataReader_Z;

class SeadIndex_Z {
public:
    void Load(DataReader_Z& in);
    void Flush();

    /// Finds the patches in the voxels around a sphere.
    void SetZone(const Sphere_Z& sphere);
    /// Finds the patches in the voxels along a segment; false when it misses the grid.
    bool RayCast(const Segment_Z& segment);
    /// The patches found by the last query.
    std::span<const s16> GetFound() const { return {found.GetArrayPtr(), size_t(nbFound)}; }
    s32 GetNbPatches() const { return found.GetSize(); }
    /// Computes the part of the segment that is inside the grid, in the grid's own space. False when it misses the
    /// grid.
    bool RayCasted(const Segment_Z& segment, Segment_Z& out) const;

private:
    struct Voxel {
        s16 First, Count; ///< a range of `items`
    };
    /// The grid's place and size. The origin of its own space is the middle of the grid.
    struct Frame {
        Vec3f Origin = VEC3F_NULL; ///< in the space of the surface
        Mat4x4 ToLocal = Mat4x4::Identity();
        Vec3f HalfExtents = VEC3F_NULL;
        Vec3f LastVoxel = VEC3F_NULL; ///< the largest position, in voxels; the ends of a ray are clamped to it
        Vec3f InverseSize = VEC3F_NULL;
        s32 NbVoxels[3] = {0, 0, 0}; ///< along x, y, z

        void Load(DataReader_Z& in);
        s32 GetIndex(s32 x, s32 y, s32 z) const { return x + NbVoxels[0] * (z + NbVoxels[2] * y); }
    };
    void VoxelTrace(const s32 (&voxel)[3], f32 (&fraction)[3], const s32 (&difference)[3], const f32 (&direction)[3]);
    void AddHitVoxel(s32 index);
    void EndQuery();

    DynArray_Z<Voxel> voxels; ///< x fastest, then z, then y
    DynArray_Z<s16> items;    ///< patches, voxel after voxel
    Frame frame;
    BitArray_Z seen; ///< patches that the current query has found; all clear between queries
    DynArray_Z<s16> found;
    s32 nbFound = 0;
};
