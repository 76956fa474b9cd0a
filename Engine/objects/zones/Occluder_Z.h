/// The walls of a level as seen from above: what they hide isn't drawn.
///
/// Zones are rooms. Each side of a room can be a wall or a passage to the next room. From the camera's room, the
/// occluder goes through all passages in view, gathers the walls, and cuts off the view behind them. What is left is a
/// fan of rays on the ground (OccludedFrustum_Z), and the rooms that it reaches.
#pragma once

#include "BitArray_Z.h"
#include "Frustrum_Z.h"
#include "SplineZone_Z.h"
#include <span>

class Camera_Z;
struct Track_Z;

class Occluder_Z : public SplineZone_Z {
public:
    static constexpr s32 FirstZoneBit = 2; ///< zone z has bit z + 2 in the sets of hidden zones

    Occluder_Z() { geometryType = OCCLUDER_Z; }
    void Load(DataReader_Z& in) override;
    void Clean() override;

    /// Computes what the camera sees. Sets the bit of each hidden zone, and answers how far the view reaches. When the
    /// camera is in no zone, answers -1 and leaves the bits as they are. When it looks steeply up or down, answers 0
    /// and hides nothing.
    f32 Occlusion(const Camera_Z& camera, OccludedFrustum_Z& out, BitArray_Z& hiddenZones);

    /// Whether the point, or all of the rectangle or sphere, is out of view.
    static bool IsOccludedPoint(const OccludedFrustum_Z& view, const Vec2f& point) {
        return !IsPtInFrs(view, point).Inside;
    }
    static bool IsOccludedRect(const OccludedFrustum_Z& view, const Vec2f& min, const Vec2f& max);
    static bool IsOccludedSphere(const OccludedFrustum_Z& view, const Sphere_Z& sphere);
    /// True when all zones of a node's list (Node_Z::GetOccluderZones) are hidden.
    bool IsListOccluded(u32 list, const BitArray_Z& hiddenZones) const;

    /// Finds the path of the track's sound through the passages to the listener, and writes it to `track.occlusion`.
    /// False when the caller must use the straight line: the sound is in the listener's zone or beyond
    /// `track.farDistance`, or no path is found.
    bool OccludeTrack(const Vec3f& listener, const Vec3f& source, s32 listenerZone, Track_Z& track);

private:
    /// The kind of a side. Zone::EdgeKinds has two bits for each of the first eight sides.
    enum : u32 { Passage = 1, Wall = 2 };
    /// Flags of a zone.
    enum : u16 {
        /// Usually, a side that two zones share is tested only for the zone that the search goes through first. If that
        /// zone has this flag, the side is tested for the other zone, too.
        KeepsEdges = 1,
        Closed = 2,    ///< passages into it count as walls
        Soundproof = 4 ///< no sound passes through
    };
    static u32 GetKind(const Zone& zone, s32 side) { return zone.EdgeKinds >> 2 * side & 3u; }
    std::span<const Portal> GetPortals(const Zone& zone) const;
    f32 GetWayLength(const Vec2f& from, s32 fromZone, const Vec2f& to, s32 toZone);

    /// Where a point of the ground is in a view.
    struct Place {
        s16 Sector = NotTested; ///< index of the first of the two rays around it; -1: there are none
        bool Inside = false;
        static constexpr s16 NotTested = -2;
    };
    struct WallSegment {
        Vec2f Ends[2];
        // Where the wall begins and ends on the view's screen line (see OccludedFrustum_Z): 0 is on the first ray, 1 on
        // the last.
        f32 First = 0, Last = 0;

        void Project(const OccludedFrustum_Z& view);
        f32 DistanceAt(const OccludedFrustum_Z& view, const Vec2f& ray) const;
    };
    static constexpr s32 MaxWalls = 512;
    /// The walls in view, and the lines that close the view at its far end, which SortWalls adds.
    using Walls = StaticArray_Z<WallSegment, MaxWalls + OccludedFrustum_Z::MaxPoints>;

    void GetFrustrumOccludeSegment(const OccludedFrustum_Z& view, s32 startZone, Walls& walls);
    static void ClipWalls(const OccludedFrustum_Z& view, Walls& walls);
    static std::span<const WallSegment> SortWalls(const OccludedFrustum_Z& view, Walls& walls);
    static f32 GetOccludedFrustrum(OccludedFrustum_Z& out, const OccludedFrustum_Z& view, Walls& walls);
    bool IsZoneInFrustrum(const OccludedFrustum_Z& view, const Zone& zone);
    const Place& GetPlace(const OccludedFrustum_Z& view, u16 point);
    void ForgetPlaces();

    static Place IsPtInFrs(const OccludedFrustum_Z& view, const Vec2f& point);
    static bool IsSegInFrs(const OccludedFrustum_Z& view, const Vec2f& a, const Place& placeA, const Vec2f& b,
                           const Place& placeB);

    DynArray_Z<u32> zoneLists; ///< for each list its length, then the bits of its zones
    DynArray_Z<Place> places;  ///< one for each point; filled in when the point is first tested
    BitArray_Z visitedZones;
    BitArray_Z doneEdges;
};
