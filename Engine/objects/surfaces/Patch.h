/// The parts of a patch surface. Their indices refer to arrays of the surface, which checks them when it is loaded.
#pragma once

#include "Box_Z.h"
#include "CullCone_Z.h"
#include "MaterialAnim_Z.h"

/// A cubic Bezier curve, as four indices of the surface's points.
struct Edge_Z {
    static constexpr u32 FileSize = 8;

    u16 Ends[2];
    u16 Inner[2]; ///< the control points next to the ends, in the same order

    void Load(DataReader_Z& in);
};

/// A curved quad. Seen from its front, its edges run clockwise; corner k is where edge k starts.
struct Patch {
    static constexpr u32 FileSize = 176;
    static constexpr u16 NotCached = 0xFFFF;
    enum Flag : u16 {
        Triangle = 0x1,     ///< has three edges; it isn't drawn, and nothing collides with it
        EdgeReversed = 0x2, ///< edge 0 starts at its Ends[1], not at Ends[0]; the flag for edge k is EdgeReversed << k
    };
    static constexpr s32 SubdivisionShiftU = 7, SubdivisionShiftV = 9, MaxSubdivision = 3;

    u16 Flags = 0;
    u16 ColCacheSlot = NotCached;
    u16 Edges[4] = {};
    Sphere_Z Sphere;
    CullCone_Z Cone;
    Box_Z Box;
    // One index for each corner.
    u16 Colors[4] = {}, Normals[4] = {};
    u16 Coordinates[2][4] = {}; ///< texture coordinates: in the material's texture, and in the node's light map
    // Where two lists of this patch begin in Surface_Z::lists.
    u16 ZoneList = 0;      ///< zones of the occluder; while all of them are hidden, the patch isn't drawn; 0: no list
    u16 NeighbourList = 0; ///< the patches around this one
    Link_Z<MaterialAnim_Z> MaterialAnim;
    Material_ZHdl Material; ///< the material of `MaterialAnim`

    void Load(DataReader_Z& in);

    bool IsQuad() const { return !(Flags & Triangle); }
    s32 GetNbEdges() const { return IsQuad() ? 4 : 3; }
    /// Which of an edge's stored ends is its start in this patch.
    s32 GetStartOf(s32 edge) const { return Flags & EdgeReversed << edge ? 1 : 0; }
    /// The number of cells along each side when the patch is cut up for rigid bodies.
    s32 GetNbCellsU() const { return 1 + (Flags >> SubdivisionShiftU & MaxSubdivision); }
    s32 GetNbCellsV() const { return 1 + (Flags >> SubdivisionShiftV & MaxSubdivision); }
    /// The material's collision flags. 0 without a material: then only rigid bodies collide with the patch.
    u32 GetColFlag() const {
        const Material_Z* material = Material.Get();
        return material ? material->GetColFlag() : 0;
    }
};

/// An edge with a special use: the foot of a wall of endless height, or something to hold on to.
struct SurfaceCurve_Z {
    static constexpr u32 FileSize = 32;

    Sphere_Z Sphere;
    u32 Flags; ///< of a cling edge: ClingEdgeFlag
    u32 Edge;

    void Load(DataReader_Z& in);
};

namespace ClingEdgeFlag {
enum : u32 {
    OtherSide = 0x1, ///< characters hang on the left of the edge, seen from its start; without this flag, on the right
    OpenStart = 0x2, ///< a character can hang at its very start, because another edge continues there
    OpenEnd = 0x4,
};
}

/// A node of the tree of spheres over a surface's walls. Node 0 is the root.
struct WallNode_Z {
    static constexpr u32 FileSize = 32;
    /// Both flags are shifted left by the child's side, 0 or 1.
    enum Flag : u32 { ChildIsWall = 0x1, NoChild = 0x4 };

    Sphere_Z Sphere;
    u32 Flags;
    s16 Children[2];

    void Load(DataReader_Z& in);
    bool HasChild(s32 side) const { return !(Flags & NoChild << side); }
    bool IsWall(s32 side) const { return Flags & ChildIsWall << side; }
};
