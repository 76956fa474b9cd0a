#include "Segment_Z.h"

Segment_Z::Segment_Z(const Vec3f& from, const Vec3f& to) : Origin(from), Direction(to - from) {
    Length = Direction.GetNorm();
    if (Length > NoLength) Direction = Direction / Length;
}

/// Transforms a segment, and answers the matrix's scale.
static f32 Transform(const Mat4x4& m, const Segment_Z& in, Segment_Z& out) {
    out.Origin = m * in.Origin;
    out.Direction = m.MulWithoutTrans(in.Direction);
    // A segment of no length has no direction, so measure the scale on an axis.
    const f32 scale = in.Length > NoLength ? out.Direction.GetNorm() : m.Row(0).GetNorm();
    out.Direction.Normalize();
    out.Length = in.Length * scale;
    return scale;
}

Segment_Z operator*(const Mat4x4& m, const Segment_Z& s) {
    Segment_Z out;
    Transform(m, s, out);
    return out;
}

Capsule_Z operator*(const Mat4x4& m, const Capsule_Z& c) {
    Capsule_Z out;
    out.Radius = c.Radius * Transform(m, c, out);
    return out;
}

f32 DistLineLine(const Segment_Z& a, const Segment_Z& b) {
    Vec3f between = b.Origin - a.Origin;
    Vec3f normal = b.Direction ^ a.Direction;
    f32 norm = normal.GetNorm();
    if (norm >= NoLength) return between * normal / norm;
    return (between - a.Direction * (between * a.Direction)).GetNorm(); // parallel
}

/// Counts the edges that a ray towards -X crosses.
bool IsPointInNPoly(const Vec2f& p, const Vec2f* polygon, s32 count) {
    bool inside = false;
    for (s32 i = 0; i < count; ++i) {
        Vec2f low = polygon[i], high = polygon[i + 1 < count ? i + 1 : 0];
        if (low.y > high.y) std::swap(low, high);
        if (low.y < p.y && p.y <= high.y) inside ^= (high.x - low.x) * (p.y - low.y) < (high.y - low.y) * (p.x - low.x);
    }
    return inside;
}
