#include "CameraZone_Z.h"
#include <algorithm>

/// Values, flags, edge, point, two unused bytes, length and direction of the edge.
void Trigger_Z::Load(DataReader_Z& in) {
    for (f32& value : Values) value = in.F32();
    Flags = in.U16();
    Edge = in.U16();
    Point = in.U16();
    in.Skip(2);
    EdgeLength = in.F32();
    EdgeDirection = in.V3();
}

/// The zones; sets, entries, indices of sets.
void CameraZone_Z::Load(DataReader_Z& in) {
    SplineZone_Z::Load(in);
    LoadArray(in, sets, Trigger_Z::FileSize);
    LoadArray(in, entries, 4, [](DataReader_Z& from) { return Entry{from.U16(), from.U16()}; });
    LoadArray(in, setIndices, 2, &DataReader_Z::U16);
    if (!IsSound()) in.Fail("a zone without its camera values");
    if (in.IsFailed()) Clean();
}

bool CameraZone_Z::IsSound() const {
    if (entries.GetSize() < zones.GetSize()) return false;
    for (const Trigger_Z& set : sets)
        if (set.Edge >= edges.GetSize() || set.Point >= points.GetSize()) return false;
    for (const Entry& entry : entries)
        if (entry.NbSets > 0 && entry.FirstSet + entry.NbSets > setIndices.GetSize()) return false;
    for (u16 index : setIndices)
        if (index >= sets.GetSize()) return false;
    return true;
}

void CameraZone_Z::Clean() {
    SplineZone_Z::Clean();
    sets.Flush();
    entries.Flush();
    setIndices.Flush();
}

void CameraZone_Z::Reset() {
    for (Trigger_Z& set : sets) set.Flags &= u16(~(TriggerFlag::AtPointOff | TriggerFlag::OppositeOff));
}

bool CameraZone_Z::GetCameraZoneData(const Vec3f& position, CameraZoneData_Z& out) const {
    const bool everywhere = zones.GetSize() == 1 || zones.GetSize() == 2;
    const s32 zone = everywhere ? 0 : GetZone(position);
    if (zone < 0) return false;
    const Entry& entry = entries[zone];
    if (entry.NbSets == 0 || entry.NbSets > CameraZoneData_Z::MaxSets) return false;
    out.zone = zone;
    out.object = CameraZone_ZHdl(GetHandle());
    out.nbSets = entry.NbSets;
    for (s32 i = 0; i < out.nbSets; ++i) {
        out.indices[i] = setIndices[entry.FirstSet + i];
        out.sets[i] = sets[out.indices[i]];
    }
    return true;
}

bool CameraZone_Z::GetCameraZoneInterpol(const Vec3f& position, const Vec3f& lookAt, const CameraZoneData_Z& data,
                                         CameraZoneInterpolData_Z& out) const {
    if (zones.GetSize() <= 2) return NoInterpol(data, out);
    out.lookAt = lookAt;
    Interpol(position, data, out);
    return true;
}

/// Added to the field of view that the sets ask for: 5 degrees.
constexpr f32 MoreFov = 0.0872665f;

/// Computes how much each set of camera values counts at `position`. Each set belongs to a side of the zone: the nearer
/// that side is, the more the set counts.
void CameraZone_Z::GetWeights(const Vec3f& position, const CameraZoneData_Z& data, f32 (&weights)[MaxSets]) const {
    f32 distances[MaxSets], sum = 0.0f, inverseSum = 0.0f;
    for (s32 i = 0; i < data.nbSets; ++i) {
        const Trigger_Z& set = data.sets[i];
        const Vec3f& start = points[edges[set.Edge].Points[0]];
        Vec3f way = position - start;
        way.y = 0.0f;
        Vec3f along = set.EdgeDirection * Clamp(way * set.EdgeDirection, 0.0f, set.EdgeLength);
        along.y = 0.0f;
        distances[i] = way == along ? 0.0f : (way - along).GetNorm();
        sum += distances[i];
        if (distances[i] > 0.0f) inverseSum += 1.0f / distances[i];
    }
    for (s32 i = 0; i < data.nbSets; ++i) {
        const f32 distance = distances[i];
        if (data.nbSets == 1)
            weights[i] = 1.0f;
        else if (data.nbSets == 2)
            weights[i] = sum > 0.0f ? (sum - distance) / sum : 0.5f;
        else
            weights[i] = distance > 0.0f ? 1.0f / (distance * inverseSum) : 0.0f;
    }
}

/// The direction from what the camera films to where the set wants the camera.
static Vec3f GetDirection(const Trigger_Z& set, const Vec3f& toPoint, f32& height, f32& distance) {
    const bool atPoint = (set.Flags & (TriggerFlag::AtPoint | TriggerFlag::AtPointOff)) == TriggerFlag::AtPoint;
    const bool opposite = (set.Flags & (TriggerFlag::Opposite | TriggerFlag::OppositeOff)) == TriggerFlag::Opposite;
    if (!atPoint && !opposite) {
        height = set.Values[Trigger_Z::Height];
        distance = set.Values[Trigger_Z::Distance];
        return Quat(set.Values[Trigger_Z::Heading], VEC3F_UP) * VEC3F_FRONT;
    }
    height = toPoint.y;
    distance = toPoint.HGetNorm();
    Vec3f direction = VEC3F_FRONT;
    if (Vec3f level = toPoint; level.CHNormalize()) direction = level;
    return atPoint ? direction : -direction;
}

void CameraZone_Z::Interpol(const Vec3f& position, const CameraZoneData_Z& data, CameraZoneInterpolData_Z& out) const {
    f32 weights[MaxSets];
    GetWeights(position, data, weights);
    Vec3f direction = VEC3F_NULL;
    f32 values[Trigger_Z::NbValues] = {};
    out.height = out.distance = 0.0f;
    for (s32 i = 0; i < data.nbSets; ++i) {
        const Trigger_Z& set = data.sets[i];
        f32 height, distance;
        direction += GetDirection(set, points[set.Point] - position, height, distance) * weights[i];
        out.height += height * weights[i];
        out.distance += distance * weights[i];
        for (s32 v = 0; v < Trigger_Z::NbValues; ++v) values[v] += set.Values[v] * weights[i];
    }
    // Unlike the others, the last value isn't a weighted mean: it is 1 plus the sum of the sets' last values.
    constexpr s32 Last = Trigger_Z::NbValues - 1;
    values[Last] = 1.0f;
    for (s32 i = 0; i < data.nbSets; ++i) values[Last] += data.sets[i].Values[Last];

    if (!direction.CHNormalize()) direction = VEC3F_FRONT; // the sets pull in opposite directions
    out.follows = true;
    out.position = position + direction * out.distance + VEC3F_UP * out.height;
    out.fov = values[Trigger_Z::Fov] + MoreFov;
    out.far = values[Trigger_Z::Far];
    std::copy(values + Trigger_Z::Far + 1, std::end(values), out.values);
}

/// Places a camera that doesn't move. The object describes one if it has exactly two zones, one of them a triangle, and
/// its first set belongs to a side of the triangle. The camera is in a corner of the triangle, and looks at the set's
/// point. False when the object describes none.
bool CameraZone_Z::NoInterpol(const CameraZoneData_Z& data, CameraZoneInterpolData_Z& out) const {
    out.follows = false;
    if (zones.GetSize() != 2 || data.nbSets == 0) return false;
    const Trigger_Z& set = data.sets[0];
    const Zone& triangle = zones[zones[0].NbSides == 3 ? 0 : 1];
    if (triangle.NbSides != 3) return false;
    for (s32 i = 0; i < 3; ++i) {
        if (GetSide(triangle, i).Edge != set.Edge) continue;
        out.position = points[GetSide(triangle, (i + 1) % 3).From];
        out.lookAt = points[set.Point];
        out.fov = set.Values[Trigger_Z::Fov] + MoreFov;
        out.far = set.Values[Trigger_Z::Far];
        out.height = out.position.y - out.lookAt.y;
        out.distance = (out.position - out.lookAt).GetNorm();
        return true;
    }
    return false;
}
