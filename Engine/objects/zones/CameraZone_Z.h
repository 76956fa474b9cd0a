/// Zones that tell cameras how to film what is in them. Each zone has up to four sets of camera values. A set belongs
/// to a side of the zone. The sets are blended: those whose sides are nearest to what is filmed count most.
#pragma once

#include "SplineZone_Z.h"

class CameraZone_Z;
using CameraZone_ZHdl = Handle_Z<CameraZone_Z>;

/// Flags of a set of camera values. Some of them place the camera by means of a point, Trigger_Z::Point.
namespace TriggerFlag {
enum : u16 {
    Opposite = 0x2,       ///< what is filmed is between the camera and the point
    AtPoint = 0x4,        ///< the camera is at the point
    AtPointOff = 0x4000,  ///< cancels AtPoint until Reset
    OppositeOff = 0x8000, ///< cancels Opposite until Reset
};
}

/// A set of camera values.
struct Trigger_Z {
    enum Value { Heading, Fov, Height, Distance, Far = 5, NbValues = 11 };

    /// Heading, Fov: radians. Height, Distance, Far: units. The engine itself doesn't use the others: they are for the
    /// game's cameras.
    f32 Values[NbValues];
    u16 Flags; ///< TriggerFlag
    u16 Edge;  ///< the side of the zone that the set belongs to
    u16 Point; ///< index, for GetPoint
    f32 EdgeLength;
    Vec3f EdgeDirection; ///< unit

    static constexpr u32 FileSize = 68;
    void Load(DataReader_Z& in);
};

/// The sets of camera values of the zone at a position.
struct CameraZoneData_Z {
    static constexpr s32 MaxSets = 4;

    s32 zone = -1;
    CameraZone_ZHdl object;
    s32 nbSets = 0;
    s32 indices[MaxSets];
    Trigger_Z sets[MaxSets];
};

/// The sets of camera values for a position, blended into one.
struct CameraZoneInterpolData_Z {
    bool follows = false; ///< whether the camera moves with what it films
    Vec3f lookAt = VEC3F_NULL;
    Vec3f position = VEC3F_NULL;
    f32 fov = 0;
    f32 far = 0;
    f32 values[5] = {}; ///< the last five of Trigger_Z::Values
    f32 height = 0;     ///< of the camera above what it films
    f32 distance = 0;
};

class CameraZone_Z : public SplineZone_Z {
public:
    CameraZone_Z() { geometryType = CAMERAZONE_Z; }
    void Load(DataReader_Z& in) override;
    void Clean() override;
    /// Clears AtPointOff and OppositeOff in all sets.
    void Reset();

    u16 GetTriggerFlag(s32 set) const { return sets[set].Flags; }
    void EnableTriggerFlag(s32 set, u16 bits) { sets[set].Flags |= bits; }

    /// False when there are no sets for the position.
    bool GetCameraZoneData(const Vec3f& position, CameraZoneData_Z& out) const;
    bool GetCameraZoneInterpol(const Vec3f& position, const Vec3f& lookAt, const CameraZoneData_Z& data,
                               CameraZoneInterpolData_Z& out) const;

private:
    struct Entry {
        u16 NbSets, FirstSet; ///< in setIndices
    };
    static constexpr s32 MaxSets = CameraZoneData_Z::MaxSets;

    void GetWeights(const Vec3f& position, const CameraZoneData_Z& data, f32 (&weights)[MaxSets]) const;
    void Interpol(const Vec3f& position, const CameraZoneData_Z& data, CameraZoneInterpolData_Z& out) const;
    bool NoInterpol(const CameraZoneData_Z& data, CameraZoneInterpolData_Z& out) const;
    bool IsSound() const;

    DynArray_Z<Trigger_Z> sets;
    DynArray_Z<Entry> entries; ///< one for each zone
    DynArray_Z<u16> setIndices;
};
