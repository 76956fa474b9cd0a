/// Curved ground and water: patches that share their edges, walls that stand on curves, and edges to cling to.
///
/// - Loading checks all indices. A damaged record gives an empty surface.
/// - Nothing is stored as triangles. The renderer and the collision each cut a patch when they need it, and keep the
///   result for a while (SurfaceCache_Z, ColSurfaceCache_Z).
///
/// Sources
///     Surface_Z.cpp                              record, shape, flow
///     Surface_Cling.cpp                          finding cling edges and moving along them
///     collision/queries/SurfaceCollision.cpp     lines, spheres and triangles
#pragma once

#include "Bezier_Z.h"
#include "Patch.h"
#include "Points_Z.h"
#include <span>

class SeadIndex_Z;

class Surface_Z : public Points_Z {
public:
    /// The node's surface, with its data loaded into main memory; null when the node shows something else.
    static Surface_Z* Of(const Node_Z* node);

    Surface_Z();
    ~Surface_Z() override;

    void Load(DataReader_Z& in) override;
    void EndLoad() override;
    void AfterEndLoad() override;
    void Clean() override;
    bool MarkHandles() override;

    // ---- Shape, in its own space
    const DynArray_Z<Patch>& GetPatches() const { return patches; }
    /// The patches around a patch.
    std::span<const u16> GetNeighbours(const Patch& patch) const { return GetList(patch.NeighbourList); }
    void GetQuadPatchCtrlPoint(const Patch& patch, QuadCtrlPoint_Z& net) const;
    /// Finds the outer corners: points where only two edges of patches end. Answers their number. `out` must have room
    /// for all points of the surface.
    s32 GetCorner(Vec3f* out) const;
    /// How far the picture on a patch moves in a second: the flow of water, which is the same all over the patch. False
    /// when the material doesn't scroll; `out` stays as it was.
    bool GetMapAnimVector(u32 patch, Vec3f& out) const;

    // ---- Collision
    bool GetCollisionLines(Node_Z* node, ObjectDatas_Z* data, const Segment_Z& segment, ColLineResult_Z& result,
                           ColMasks masks) override;
    bool GetCollisionSphere(Node_Z* node, ObjectDatas_Z* data, const Sphere_Z& around, ColSphereResults& results,
                            ColMasks masks) override;
    bool GetCollisionMovingSphere(Node_Z* node, ObjectDatas_Z* data, const Capsule_Z& capsule, ColLineResult_Z& result,
                                  ColMasks masks) override;
    /// Finds triangles near the sphere. Ignores `masks.Include`.
    s32 GetCollisionTriangles(Node_Z* node, ObjectDatas_Z* data, const Sphere_Z& around,
                              DynArray_Z<TriangleFlag_Z, 8>& out, ColMasks masks) override;
    /// The patch, cut into cells (PatchTests.h). Valid until the next call for another patch.
    Vec4f* GetCollisionPtr(u16 patch);
    /// Cuts the patch into cells, and writes their (cellsU + 1) x (cellsV + 1) corners to `out`, row by row.
    void GetQuickCollisionEdges(u16 patch, Vec4f* out, s32 cellsU, s32 cellsV) const;
    /// The point at `uv` on the cut patch; the origin when there is no such patch.
    Vec3f GetLocalCoordFromPatchIdAndUV(u32 patch, const Vec2f& uv);

    // ---- Cling edges. Their lengths are measured along four straight pieces. An edge that doesn't exist has length 0.
    bool GetClingLines(Node_Z* node, ObjectDatas_Z* data, const Segment_Z& segment, ClingLineResult_Z& result) override;
    /// The ClingEdgeFlag bits of an edge; 0 when there is no such edge.
    u32 GetClingEdgeFlags(s32 edge) const { return HasClingEdge(edge) ? clingEdges[edge].Flags : 0; }
    /// The length from the edge's start up to the parameter `t`, and the point there.
    f32 GetEdgeLengthAndPosFromT(const Mat4x4& world, s32 edge, f32 t, Vec3f* position) const;
    /// Finds the point at the distance `length` from the edge's start, or the edge's end if that is nearer. Answers the
    /// point's parameter, from 0 to 1.
    f32 GetEdgePosAndTFromLen(const Mat4x4& world, s32 edge, f32 length, Vec3f& position) const;

protected:
    /// The list at a position of `lists`; empty when there is none.
    std::span<const u16> GetList(u16 position) const;

    DynArray_Z<Patch> patches;
    DynArray_Z<Vec3f> normals;
    DynArray_Z<Vec3f> colors; ///< factors for the light at the patches' corners; 1 leaves it as it is
    DynArray_Z<Vec2f> coordinates;

private:
    /// What is wrong with the record; null when it is sound.
    const char* FindDamage() const;
    bool IsWhole(const Patch& patch) const;
    bool IsWallTreeWhole() const;
    const Vec3f& GetCornerPoint(const Patch& patch, s32 corner) const;
    BezierCurve_Z GetCurve(u32 edge, s32 start = 0) const;
    bool HasClingEdge(s32 edge) const { return u32(edge) < u32(clingEdges.GetSize()); }

    void FillColCache(Vec4f* entry, u16 patch) const;
    void GetCollisionTrianglesFromPatch(const Node_Z* node, const Sphere_Z& around, u16 patch,
                                        DynArray_Z<TriangleFlag_Z, 8>& out) const;
    template <class Shape, class Visit>
    void ForPatchesNear(const Shape& shape, Visit visit);
    template <class Touches, class Visit>
    void ForWalls(Touches touches, Visit visit) const;
    void SweepWalls(const Capsule_Z& capsule, const Vec3f& up, CollisionReport_Z& report) const;

    DynArray_Z<Edge_Z> edges;
    DynArray_Z<SurfaceCurve_Z> walls, clingEdges;
    DynArray_Z<WallNode_Z> wallTree;
    DynArray_Z<u16> lists;        ///< lists of neighbours and of zones: the length of each, then its entries
    SeadIndex_Z* index = nullptr; ///< finds patches; without an index, queries test all of them
};

class SurfaceDatas_Z : public PointsDatas_Z {};

/// A curve, cut into the straight pieces that collisions use in its place.
struct CurvePieces_Z {
    static constexpr s32 Count = 4;
    static constexpr f32 Step = 1.0f / Count; ///< of the parameter

    explicit CurvePieces_Z(const BezierCurve_Z& curve) {
        for (s32 i = 0; i <= Count; ++i) Points[i] = curve.AtStep(i, Count);
    }
    Segment_Z operator[](s32 piece) const { return {Points[piece], Points[piece + 1]}; }

    Vec3f Points[Count + 1];
};
