/// Zones on the ground: polygons that share their sides, each with a height, and a grid that finds them.
/// Loading checks all indices that are used.
#pragma once

#include "Object_Z.h"

class Bitmap_Z;

class SplineZone_Z : public Object_Z {
public:
    static constexpr s32 MaxSides = 16;

    SplineZone_Z() { geometryType = SPLINEZONE_Z; }

    void Load(DataReader_Z& in) override;
    void Clean() override;
    /// Draws the sides of all zones in black. `area`: what the bitmap shows, at `scale` pixels per unit.
    virtual void DrawBitmap(Bitmap_Z* bitmap, const Sphere_Z& area, const Vec2f& scale);

    /// The zone at a position; -1 when there is none. Where zones overlap, the lowest one above the position counts, or
    /// the first one if none is above it.
    s32 GetZone(const Vec3f& position) const;
    s32 GetNbZones() const { return zones.GetSize(); }
    const Vec3f& GetPoint(s32 index) const { return points[index]; }

protected:
    struct Edge {
        u16 Points[2];
    };
    struct Zone {
        f32 Height;
        u16 NbSides;
        u16 FirstSide;   ///< in sideEdges
        u16 FirstPortal; ///< in portals; only used by an occluder
        u16 Directions;  ///< bit j: side j runs from the first to the second point of its edge, not the other way
        u16 EdgeKinds;   ///< only used by an occluder
        u16 Flags;       ///< only used by an occluder
    };
    /// A side that leads to another zone.
    struct Portal {
        Vec2f Place; ///< the point that sounds pass through
        u16 Neighbour;
    };
    /// One side of a zone. Each side starts where the one before it ends.
    struct Side {
        u16 Edge;
        u16 From, To; ///< points
    };
    Side GetSide(const Zone& zone, s32 side) const;
    Vec2f OnGround(u16 point) const { return {points[point].x, points[point].z}; }
    bool IsInside(const Zone& zone, const Vec2f& position) const;

    DynArray_Z<Vec3f> points;
    DynArray_Z<Edge> edges;
    DynArray_Z<Zone> zones;
    DynArray_Z<u16> sideEdges;  ///< the edges of each zone, zone after zone
    DynArray_Z<Portal> portals; ///< zone after zone; only used by an occluder

private:
    /// Tells which zones may contain a point.
    struct Grid {
        struct Cell {
            u16 NbZones, FirstZone; ///< in Zones
        };
        Vec2f Min;
        Vec2f InverseExtent;
        s32 NbX = 0, NbZ = 0;
        DynArray_Z<Cell> Cells; ///< row by row, each along x
        DynArray_Z<u16> Zones;

        void Load(DataReader_Z& in);
        const Cell* Find(const Vec2f& position) const;
    };
    bool IsSound() const;

    Grid grid;
};
