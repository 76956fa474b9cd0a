/*
 * Turns the points of a curve into cubic Bézier segments and writes each with a table of straight
 * chords. The header and the bytes both start from AllPoints, so the bounding box fits the written
 * curve. The order of that list matters to the writer: with n points to pass, the control points
 * of segment k are at n + 2k and n + 2k + 1.
 */
#include "SplineWriter.h"
#include "Spline_Z.h"

/// The points that the curve passes, then two control points for each segment.
static std::vector<Vec3f> AllPoints(const SplineWriter& spline) {
    const s32 n = s32(spline.through.size());
    // An open curve repeats its end points, so the tangent there points along the first or last
    // segment.
    const auto at = [&](s32 k) { return spline.through[size_t(spline.closed ? (k + n) % n : Clamp(k, 0, n - 1))]; };
    // From a point to its control point: a third of the segment's length, along the line between the point's
    // neighbours. This way, eight points make a good circle.
    const auto handle = [&](s32 k, f32 segmentLength) {
        Vec3f tangent = at(k + 1) - at(k - 1);
        tangent.Normalize();
        return tangent * (segmentLength / 3);
    };
    // Both control points together weigh 3/4 in the middle of a segment, so lowering them by 4/3
    // of the sag lowers the middle by exactly the sag.
    const Vec3f lowered = VEC3F_DOWN * (spline.sag * 4 / 3);
    std::vector<Vec3f> points = spline.through;
    for (s32 k = 0; k < (spline.closed ? n : n - 1); ++k) {
        const f32 segmentLength = (at(k + 1) - at(k)).GetNorm();
        points.push_back(at(k) + handle(k, segmentLength) + lowered);
        points.push_back(at(k + 1) - handle(k + 1, segmentLength) + lowered);
    }
    return points;
}

ObjectHeader SplineWriter::Header(const std::string& name) const {
    Vec3f low = through.at(0), high = low;
    // A Bézier curve stays within the hull of its control points, so this box holds the whole
    // curve.
    for (const Vec3f& point : AllPoints(*this)) low = Min(low, point), high = Max(high, point);
    return {.name = name,
            .type = SPLINE_Z,
            .flags = ObjectFlag::NoDrawGrid | ObjectFlag::NoCollisionGrid | (closed ? u32(SplineFlag::Closed) : 0),
            .centre = (low + high) * 0.5f,
            .halfExtents = (high - low) * 0.5f};
}

SplineWriter::operator ByteWriter() const {
    const std::vector<Vec3f> points = AllPoints(*this);
    const size_t n = through.size(), nbSegments = (points.size() - n) / 2;
    ByteWriter out;
    out.U32(u32(points.size()));
    for (const Vec3f& point : points) out.V3(point);

    out.U32(u32(nbSegments));
    f32 total = 0;
    for (size_t k = 0; k < nbSegments; ++k) {
        const size_t end = (k + 1) % n, control = n + 2 * k;
        // The segment's length is written before its chords but known only after them, so they
        // wait in their own writer.
        ByteWriter chords;
        f32 length = 0;
        Vec3f from = points[k];
        for (s32 i = 1; i <= SplineSeg_Z::NbChords; ++i) {
            const f32 t = f32(i) / SplineSeg_Z::NbChords, s = 1 - t;
            const Vec3f to = points[k] * (s * s * s) + points[control] * (3 * s * s * t) +
                             points[control + 1] * (3 * s * t * t) + points[end] * (t * t * t);
            chords.V3(from).V3(to).F32((to - from).GetNorm());
            length += (to - from).GetNorm();
            from = to;
        }
        out.U16(u16(k)).U16(u16(end)).U16(u16(control)).U16(u16(control + 1)).U32(0).F32(length).Append(chords);
        total += length;
    }
    return out.Zeros(16).F32(total);
}
