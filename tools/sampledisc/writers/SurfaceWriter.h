/// Writes a surface: sheets divided into patches, walls, and edges to hang on. Patches that meet share points and
/// edges.
///
///     SurfaceWriter ramp;
///     ramp.AddSheet(Sheet::Flat({0, 1, 2}, {-1, 1, 2}, {-1, 0, 0}, {0, 0, 0}), {"ATTIC>PLANKS_ANIMATION"});
///     attic.Add("Surface_Z", "ATTIC>RAMP", ramp.GetHeader("RAMP"), ramp);
#pragma once

#include "ObjectHeader.h"
#include "Surface_Z.h"
#include <functional>

/// A smooth shape over u and v, both from 0 to 1. Seen from its front, u runs to the right and v down.
struct Sheet {
    std::function<Vec3f(f32 u, f32 v)> place;
    /// The place of the point (u, v) when the sheet is laid out flat, in units.
    std::function<Vec2f(f32 u, f32 v)> unfolded;
    s32 across = 1, along = 1; ///< how many patches it has along u and along v

    /// A sheet with these corners, clockwise from the top left. Its patches are about one unit wide.
    static Sheet Flat(const Vec3f& a, const Vec3f& b, const Vec3f& c, const Vec3f& d);
};

class SurfaceWriter {
public:
    struct Look {
        std::string animation = {}; ///< the resource of a material animation
        Vec2f covers = VEC2F_NULL;  ///< units after which the picture repeats; 0: it fills the sheet once
        Vec3f color = VEC3F_ONE;
        bool seenFromBehind = false;
        f32 swell = 0;       ///< how far waves lift and lower the surface
        bool isSolid = true; ///< something can stand on it
        bool isLiquid = false;
        bool isOpaque = true; ///< hides what is behind it
    };
    void AddSheet(const Sheet& sheet, const Look& look);
    void AddWall(const BezierCurve_Z& curve);
    void AddClingEdge(const BezierCurve_Z& curve, u32 flags = 0);

    ObjectHeader GetHeader(const std::string& name) const;
    operator ByteWriter() const;

    struct PatchRecord {
        Patch patch; ///< its lists and its link aren't set here, but when the record is written
        Vec3f min, max;
        std::string animation;
        /// Zones of the occluder: for each, its number plus 2 (Occluder_Z::FirstZoneBit). If empty, the patch is never
        /// occluded.
        std::vector<u16> zones = {};
    };
    std::vector<Vec3f> points, normals, colors;
    std::vector<Vec2f> coordinates;
    std::vector<Edge_Z> edges;
    std::vector<PatchRecord> patches;
    std::vector<SurfaceCurve_Z> walls, clingEdges;
    bool indexed = true; ///< has a grid of voxels that lets the game find patches quickly

private:
    /// Adds the part of a sheet between two of its points.
    void AddPatch(const Sheet& sheet, const Look& look, const Vec2f& from, const Vec2f& to);
    u16 UsePoint(const Vec3f& point);
    /// Answers the index of the edge, which two patches can share. `reversed`: another patch has added it, in the other
    /// direction.
    u16 UseEdge(const BezierCurve_Z& curve, bool& reversed);
    SurfaceCurve_Z AddCurve(const BezierCurve_Z& curve, u32 flags);
    void Enclose(const Vec3f& point) { min = Min(min, point), max = Max(max, point); }
    std::vector<u16> GetNeighbours(size_t patch) const;
    ByteWriter WriteIndex() const;

    Vec3f min = VEC3F_ONE * 1e9f, max = VEC3F_ONE * -1e9f;
};
