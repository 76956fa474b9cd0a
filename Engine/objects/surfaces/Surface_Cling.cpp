// How a surface finds its cling edges and follows them, in world space.
#include "Node_Z.h"
#include "OverlapTests.h"
#include "Surface_Z.h"

/// Finds where `segment` passes close by `piece`, as a distance along the piece. False when it doesn't come close
/// enough.
static bool FindGrip(const Segment_Z& segment, const Segment_Z& piece, f32& along) {
    constexpr f32 Reach2 = 0.0005207524f, Tiny = 1e-6f;
    // These formulas take both directions as unit vectors. Parallel lines have no single nearest
    // point, and sine2 near 0 would ruin the divisions below.
    const f32 cosine = segment.Direction * piece.Direction, sine2 = 1 - cosine * cosine;
    if (piece.Length <= Tiny || sine2 <= Tiny) return false;

    const Vec3f between = piece.Origin - segment.Origin;
    const f32 onSegment = between * segment.Direction, onPiece = between * piece.Direction;
    // The nearest points of two endless lines. A segment from the origin along x and a piece from
    // (2, 0, -1) along z give onSegment 2 and onPiece -1, so along is 1 and reached is 2.
    along = (cosine * onSegment - onPiece) / sine2;
    if (along < 0 || along > piece.Length) return false;
    // Only the segment is clamped: it may end just short of the edge and still grip, whereas a
    // nearest point off the piece was refused above.
    const f32 reached = Clamp((onSegment - cosine * onPiece) / sine2, 0.0f, segment.Length);
    return (segment.At(reached) - piece.At(along)).GetNorm2() < Reach2;
}

bool Surface_Z::GetClingLines(Node_Z* node, ObjectDatas_Z*, const Segment_Z& segment, ClingLineResult_Z& result) {
    const Mat4x4& world = node->GetWorldMatrix();
    const Sphere_Z all = world * sphere;
    const f32 reach = all.Radius + segment.Length;
    if ((all.Centre - segment.Origin).GetNorm2() >= reach * reach || !SegmentVsSphere(segment, all)) return false;

    bool found = false;
    for (s32 i = 0; i < clingEdges.GetSize(); ++i) {
        const SurfaceCurve_Z& edge = clingEdges[i];
        Sphere_Z around = world * edge.Sphere;
        // With the sphere at the height of the segment's start, a level segment is tested by
        // horizontal offset alone. FindGrip then measures the real height.
        around.Centre.y = segment.Origin.y;
        if (!SegmentVsSphere(segment, around)) continue;

        const CurvePieces_Z pieces(GetCurve(edge.Edge).MovedBy(world));
        for (s32 k = 0; k < pieces.Count; ++k) {
            const Segment_Z piece = pieces[k];
            f32 along;
            if (!FindGrip(segment, piece, along)) continue;
            const Vec3f point = piece.At(along), side = piece.Direction ^ VEC3F_UP;
            const f32 distance = (point - segment.Origin).GetNorm();
            // The caller's result may already hold a grip; only a nearer one replaces it and makes
            // this call answer true.
            if (result.Found && distance >= result.Dist) continue;
            result = {.Point = point,
                      .Dist = distance,
                      .Normal = edge.Flags & ClingEdgeFlag::OtherSide ? -side : side,
                      .Along = (f32(k) + along / piece.Length) * pieces.Step,
                      .Node = node,
                      .Index = i,
                      .Found = true};
            found = true;
        }
    }
    return found;
}

f32 Surface_Z::GetEdgeLengthAndPosFromT(const Mat4x4& world, s32 edge, f32 t, Vec3f* position) const {
    if (!HasClingEdge(edge)) return 0;
    const BezierCurve_Z curve = GetCurve(clingEdges[edge].Edge).MovedBy(world);
    const CurvePieces_Z pieces(curve);
    f32 length = 0;
    // Each piece adds the share that t has covered: t = 0.6 is 2.4 pieces, so two count whole, the
    // third by 0.4 and the last by 0.
    for (s32 k = 0; k < pieces.Count; ++k) length += pieces[k].Length * Clamp(t / pieces.Step - f32(k), 0.0f, 1.0f);
    if (position) *position = curve.At(Clamp(t, 0.0f, 1.0f));
    return length;
}

f32 Surface_Z::GetEdgePosAndTFromLen(const Mat4x4& world, s32 edge, f32 length, Vec3f& position) const {
    if (!HasClingEdge(edge)) return 0;
    const BezierCurve_Z curve = GetCurve(clingEdges[edge].Edge).MovedBy(world);
    const CurvePieces_Z pieces(curve);
    f32 t = 1, left = Max(length, 0.0f);
    for (s32 k = 0; k < pieces.Count; ++k) {
        const f32 whole = pieces[k].Length;
        // As left is never negative, whole is above 0 in the division. With pieces of length 2, a
        // length of 5 leaves 1 for piece 2: t = (2 + 0.5) * 0.25 = 0.625.
        if (left < whole) {
            t = (f32(k) + left / whole) * pieces.Step;
            break;
        }
        left -= whole;
    }
    position = curve.At(t);
    return t;
}
