/// A curve in the scene: cubic Bezier segments in the space of the node that carries it. Creatures, cameras and
/// animations follow it by a ratio of its length: 0 is the start, 1 the end. With more than one segment, equal steps
/// cover equal lengths.
/// A spline without segments stays at its node's origin.
#pragma once

#include "Object_Z.h"

using Node_ZHdl = Handle_Z<Node_Z>;

/// Bits of the object's flags that have a meaning of their own on a spline; stored in data.
namespace SplineFlag {
enum : u32 {
    Built = 0x100000,  ///< made by BuildSpline
    Closed = 0x200000, ///< the curve is a loop: its end is also its start
};
}

struct SplineSeg_Z {
    static constexpr u32 FileSize = 240;
    static constexpr s32 NbChords = 8;
    struct Chord {
        Vec3f From, To;
        f32 Length;
    };

    u16 P0, P3, C1, C2; ///< indices of the spline's points: start, end and the two control points
    f32 Length;
    Chord Chords[NbChords]; ///< straight pieces for measuring the curve, each an equal step of its parameter

    void Load(DataReader_Z& in);
};

class Spline_Z : public Object_Z {
public:
    static Spline_Z* Of(const Node_Z* node) { return static_cast<Spline_Z*>(ShownBy(node, SPLINE_Z)); }

    Spline_Z();

    void Load(DataReader_Z& in) override;
    void Clean() override;
    /// Replaces the curve with one through these points. With fewer than two, the curve is empty.
    void BuildSpline(const DynArray_Z<Vec3f>& through);

    /// Finds the point at a ratio. Answers the point's distance from the start of its segment. A spline of one segment
    /// uses the ratio as the curve's parameter: the speed along it isn't even, and a ratio outside 0 to 1 leads beyond
    /// its ends.
    f32 GetValueOnTrack(f32 ratio, Vec3f& out) const;
    /// Finds the point at a ratio in the world, or in the spline's own space when the node is gone.
    f32 GetValueOnTrack(const Node_ZHdl& node, f32 ratio, Vec3f& out) const;
    /// For a ratio outside 0 to 1: continues along the tangent at that end, but no farther than the tangent's length.
    /// Answers how far the ratio is beyond that end; 0 when there is no tangent.
    f32 GetValueOutTrack(f32 ratio, Vec3f& out) const;
    /// The segment at a ratio; where two segments meet, the later one. -1 before the start or without segments.
    s32 GetSplineId(f32 ratio) const;
    struct NearestPoint {
        f32 ratio = 0, distance = 0;
        s32 segment = 0;
        Vec3f chord = VEC3F_NULL; ///< the straight piece that the point is on
    };
    /// Finds the point nearest to `pos` on the segments `first` to `last` (-1: up to the end), each cut into `steps`
    /// chords. Considers only points between the two ratios. If there are none, answers the first one beyond
    /// `maxRatio`.
    NearestPoint GetTrackRatioFromNearestPoint(const Vec3f& pos, s32 first, s32 last, u32 steps, f32 minRatio,
                                               f32 maxRatio) const;
    /// The ratio of the point nearest to `pos` on the whole curve.
    f32 GetNearestRatio(const Vec3f& pos, u32 steps) const;

    f32 GetLength() const { return length; } ///< in its own space
    f32 GetBestLength(const Node_ZHdl& node) const;
    /// Both ends in the world; false for a spline of no length.
    bool GetSplineExtremity(const Node_ZHdl& node, Vec3f& first, Vec3f& last) const;
    bool IsClosed() const { return HasFlag(SplineFlag::Closed); }
    const DynArray_Z<Vec3f>& GetPoints() const { return points; }
    const DynArray_Z<SplineSeg_Z>& GetSegments() const { return segments; }

    /// Segment k as ((a t + b) t + c) t + d.
    void GetParam(s32 k, Vec3f& a, Vec3f& b, Vec3f& c, Vec3f& d) const;
    /// Computes the chords and the length of segment k again.
    void CalcLength(s32 k);
    /// The length of a curve with these parameters, from 0 to t.
    static f32 CalcSplineLen(const Vec3f& a, const Vec3f& b, const Vec3f& c, const Vec3f& d, f32 t);

private:
    struct Cubic;
    Cubic GetCubic(s32 k) const;
    /// Finds the segment at `distance` from the spline's start. Changes `distance` to the distance from the segment's
    /// start.
    s32 FindSegment(f32& distance) const;
    bool IsSound() const;
    void Empty();

    DynArray_Z<Vec3f> points;
    DynArray_Z<SplineSeg_Z> segments;
    f32 length = 0;
};
using Spline_ZHdl = Handle_Z<Spline_Z>;
