/// What the tests of flat faces have in common. Corners run counter-clockwise around the face's unit normal.
#pragma once

#include "Collision_Z.h"
#include <array>

/// How far outside of a face's edge a point still counts as inside, so that nothing slips between two faces. This is
/// the distance for an edge of length 1. The longer the edge, the smaller the distance.
constexpr f32 EdgeTolerance = 0.0001f;

template <size_t N>
using Face = std::array<Vec3f, N>;

/// The first edge outside of which the point lies, -1 for none.
template <size_t N>
s32 FindOuterEdge(const Face<N>& face, const Vec3f& normal, const Vec3f& point, f32 tolerance) {
    for (size_t i = 0; i < N; ++i)
        if (!(((face[i] - point) ^ (face[(i + 1) % N] - point)) * normal >= -tolerance)) return s32(i);
    return -1;
}

/// Whether a hit at this distance counts: it must be on the segment, and no farther away than the report's hit.
inline bool IsWithin(f32 distance, const Segment_Z& segment, const CollisionReport_Z& report) {
    return distance >= 0 && distance <= segment.Length && distance <= report.Dist;
}
/// Like IsWithin, but the hit must be nearer than the report's.
inline bool IsStrictlyWithin(f32 distance, const Segment_Z& segment, const CollisionReport_Z& report) {
    return distance >= 0 && distance <= segment.Length && distance < report.Dist;
}

/// How far a sphere moves until it touches the front of a plane: 0 when it does already. Negative when its centre is
/// behind the plane, or when it doesn't come nearer.
inline f32 GetWayToPlane(const Segment_Z& way, f32 radius, const Vec3f& onPlane, const Vec3f& normal) {
    const f32 height = (way.Origin - onPlane) * normal, closing = way.Direction * normal;
    if (!(height > 0 && closing < 0)) return -1;
    return height <= radius ? 0 : (radius - height) / closing;
}

/// Whether a point lies on a wall, or straight in front of or behind it. The wall stands on the edge from `a` to `b`,
/// and rises in the direction `up` without end. `normal` is the normal of the wall.
inline bool IsOverWall(const Vec3f& a, const Vec3f& b, const Vec3f& up, const Vec3f& normal, const Vec3f& point,
                       f32 tolerance) {
    return ((b - a) ^ (point - a)) * normal >= -tolerance && ((point - a) ^ up) * normal >= -tolerance &&
           (up ^ (point - b)) * normal >= -tolerance;
}

/// A segment, projected onto the plane at right angles to an axis. Tells how near its line comes to the axis, and
/// where it enters an endless cylinder around the axis.
class WayAcross {
public:
    WayAcross(const Segment_Z& way, const Vec3f& onAxis, const Vec3f& axis)
        : length(way.Length), flat(Flatten(way.Origin - onAxis, axis), Flatten(way.GetEnd() - onAxis, axis)),
          nearest(-flat.Origin * flat.Direction), miss2(flat.At(nearest).GetNorm2()) {}

    const Vec3f& GetStart() const { return flat.Origin; }
    bool IsLeaving() const { return nearest < 0; }
    /// Whether its line stays farther from the axis than `radius`.
    bool Misses(f32 radius) const { return !(miss2 <= radius * radius); }
    /// How far along the segment it enters the cylinder with this radius, and the normal there. Only call this when it
    /// doesn't miss the cylinder. Negative when that point lies behind the start, or when the segment runs along the
    /// axis.
    f32 Enters(f32 radius, Vec3f& normal) const {
        const f32 across = nearest - std::sqrt(radius * radius - miss2);
        normal = flat.At(across);
        normal.Normalize();
        return flat.Length > NoLength ? across * length / flat.Length : -1;
    }

private:
    static Vec3f Flatten(const Vec3f& v, const Vec3f& axis) { return v - axis * (v * axis); }

    f32 length;
    Segment_Z flat; ///< the projected segment
    f32 nearest;    ///< distance from the start of `flat` to the point of its line that is nearest to the axis
    f32 miss2;
};

/// Adds the contact of a sphere with a triangle, if they touch. `height`: how far the sphere's centre is in front of
/// the triangle's plane, at most the radius. If the centre is behind the plane, the sphere can only touch the face
/// itself, not its edges.
bool AddTriangleContact(const Sphere_Z& sphere, const Face<3>& face, const Vec3f& normal, f32 height,
                        ColSphereResults& contacts, u64 flags);
