/// Writes zones, which are areas of the ground: plain ones, and those of occluders and camera zones.
#pragma once

#include "ByteWriter.h"

struct ZoneWriter {
    enum Kind { Open, Passage, Wall, PassageAndWall }; ///< of an occluder's side
    struct Side {
        u16 from, to; ///< indices of its points
        Kind kind = Open;
        u16 neighbour = 0; ///< the zone behind a passage
    };
    struct Zone {
        f32 height; ///< of its top; matters only where zones overlap (SplineZone_Z::GetZone)
        std::vector<Side> sides;
        u16 flags = 0;
    };
    std::vector<Vec3f> points = {};
    std::vector<Zone> zones = {};
    s32 nbCells = 4; ///< along each side of the grid

    operator ByteWriter() const;
};

struct OccluderWriter {
    ZoneWriter zones = {};
    /// Lists of zones. A node with such a list isn't drawn while the occluder hides all zones of the list.
    /// A node refers to its list by a position (Node_Z::SetOccluderZones). The first list is at 1. Each list takes up
    /// one position for its length and one for each zone, so the lists {{0, 2}, {1}} are at 1 and 4.
    std::vector<std::vector<u32>> zoneLists = {};

    operator ByteWriter() const;
};

struct CameraZoneWriter {
    struct Set {
        f32 heading = 0, fov = 1, height = 0, distance = 1, far = 100, last = 0;
        u16 flags = 0;
        u16 from = 0, to = 1; ///< indices of the points of its edge
        u16 point = 0;
    };
    ZoneWriter zones = {};
    std::vector<Set> sets = {};
    std::vector<std::vector<u16>> setsOfZone = {}; ///< for each zone, the indices of the `sets` that it uses

    operator ByteWriter() const;
};
