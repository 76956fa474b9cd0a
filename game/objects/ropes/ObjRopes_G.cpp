/*
 * Builds a rope from a spline, finds places on it and lets it sag under a load. InitRope samples
 * the spline into vertices and groups them into segments, one for each piece of the spline;
 * neighbouring segments share a vertex. PressDown gives the loaded segment a sagged shape and a
 * target, and Swing then moves `sag` towards that target like a damped spring and blends the
 * vertices between rest and sagged shape. Load places come with a vertex index and a ratio, where
 * 0 is the start of the rope and 1 its end.
 */
#include "ObjRopes_G.h"
#include "Collision_Z.h"
#include "Node_Z.h"
#include "ScriptExternals_G.h"
#include "Spline_Z.h"
#include "World_Z.h"

bool IsSightBlocked(const Node_Z& node, const Vec3f& eye, const Vec3f& point) {
    constexpr ColMasks Opaque = {ColKind::Patches | ColKind::Mesh | ColKind::LodBoxes | PrimitiveFlag::Solid, 0};
    // Without a world there is nothing to hit, so the sight is free.
    const World_Z* world = node.GetWorld();
    ColLineResult_Z hit;
    return world && world->GetCollisionLines(Segment_Z(eye, point), hit, Opaque);
}

// ---- Building

void ObjRopesVertex_G::SetTangent(const Vec3f& direction) {
    tangent = flatTangent = direction;
    flatTangent.CHNormalize();
}

static Vec3f PointOf(const Spline_Z& spline, f32 ratio) {
    Vec3f point;
    spline.GetValueOnTrack(ratio, point);
    return point;
}

void ObjRopes_G::AddVertex(const Spline_Z& spline, f32 ratio) {
    constexpr f32 AsGoodAsEnd = 0.999f;
    ObjRopesVertex_G vertex;
    // Rounding can leave the end slightly below 1; anything above 0.999 becomes exactly 1.
    vertex.ratio = ratio > AsGoodAsEnd ? 1 : ratio;
    // All three places are equal at first, so the rope begins without sag.
    vertex.position = vertex.rest = vertex.sagged = PointOf(spline, vertex.ratio);
    vertex.SetTangent(EXT_GetTangentFromSpline(spline, vertex.ratio));
    vertices.Add(vertex);
    sphere.Add(vertex.rest);
}

bool ObjRopes_G::InitRope(const Spline_Z& spline) {
    constexpr f32 SlackStep = 0.15f, RigidStep = 0.25f, EndsMeet = 0.01f;
    constexpr s32 MostSteps = 4096;
    const Vec3f start = PointOf(spline, 0), end = PointOf(spline, 1), middle = (start + end) * 0.5f;
    sphere = {middle, Max(0.1f, middle.GetNorm())};
    length = spline.GetLength();

    const bool single = spline.GetSegments().GetSize() == 1;
    // A single piece whose length equals the distance of its ends needs no vertices in between.
    const bool straight = single && Abs((end - start).GetNorm() / length - 1) < 1e-6f;
    const f32 step = rigidity < 1 ? SlackStep : RigidStep;
    f32 done = 0;
    for (const SplineSeg_Z& piece : spline.GetSegments()) {
        // A slack piece of length 1 gives 1 / 0.15 = 6.67, so 6 steps of 1/6 each. Even a very
        // short piece gets one.
        const s32 steps = straight ? 1 : Clamp(TruncToS32(piece.Length / step), 1, MostSteps);
        const s32 first = vertices.GetSize();
        for (s32 j = 0; j < steps; ++j) AddVertex(spline, (done + f32(j) * piece.Length / f32(steps)) / length);
        // `last` is the index that the next vertex will get: the first of the next piece, or the
        // end vertex added after the loop. That is how neighbours share a vertex.
        segments.Add({first, vertices.GetSize()});
        done += piece.Length;
    }
    AddVertex(spline, 1);
    if (vertices.GetSize() < 2) return false;
    // Needs the end vertex, because the last segment refers to it.
    InitAllSegments();

    closed = !single && (end - start).GetNorm() < EndsMeet;
    if (closed) {
        constexpr f32 JustBeforeEnd = 0.99f;
        // Both ends of a closed rope get the same tangent, so the direction doesn't jump where
        // they meet.
        Vec3f across = start - PointOf(spline, JustBeforeEnd);
        across.Normalize();
        vertices[0].SetTangent(across);
        vertices.Last().SetTangent(across);
    }
    if (IsBeam()) sound = Sound::StepBeam;
    return true;
}

void ObjRopes_G::InitAllSegments() {
    for (ObjRopesSegment_G& segment : segments) {
        segment.last = Min(segment.last, vertices.GetSize() - 1);
        segment.first = Min(segment.first, segment.last);
        const ObjRopesVertex_G &first = vertices[segment.first], &last = vertices[segment.last];
        // With a length of 10 and ratios from 0.2 to 0.5, the curve is 3 long.
        segment.curveLength = length * (last.ratio - first.ratio);
        segment.chordLength = (last.rest - first.rest).GetNorm();
    }
}

// ---- Places

ColRopeInfo_G ObjRopes_G::Between(s32 k, f32 part) const {
    // Needs a vertex after `k`, so `k` may be at most the number of vertices minus 2.
    const ObjRopesVertex_G &a = vertices[k], &b = vertices[k + 1];
    ColRopeInfo_G place = {.position = a.position + (b.position - a.position) * part,
                           .direction = a.tangent * (1 - part) + b.tangent * part,
                           .vertex = k,
                           .ratio = Clamp(a.ratio + (b.ratio - a.ratio) * part, 0.0f, 1.0f)};
    // A blend of two different unit directions is shorter than 1.
    place.direction.CNormalize();
    return place;
}

static void ToWorld(const Node_Z& node, ColRopeInfo_G& place) {
    place.position = node.GetWorldMatrix() * place.position;
    place.direction = node.GetWorldRotation() * place.direction;
}

// With a length of 10 and a margin of 2, the factor is 0.8: ratio 0 gives 0.1 and ratio 1 gives
// 0.9. Closed ropes have no margin, as they have no free ends.
bool ObjRopes_G::GetRopePos(f32 ratio, ColRopeInfo_G& info, f32 margin) const {
    const Node_Z* frame = node.Get();
    if (!frame || ratio < 0 || ratio > 1) return false;
    // `ratio` covers only the part of the rope between its margins, which are half of `margin` long. If the rope is
    // shorter than `margin`, every ratio gives its middle.
    if (useMargin && margin > 0 && !closed) ratio = 0.5f + (ratio - 0.5f) * Max(1 - margin / length, 0.0f);

    // Searches backwards for the last vertex at or before `ratio`, starting one before the end so
    // that Between has a next vertex.
    s32 k = vertices.GetSize() - 2;
    while (k > 0 && vertices[k].ratio > ratio) --k;
    const f32 span = vertices[k + 1].ratio - vertices[k].ratio;
    info = Between(k, span > 0 ? (ratio - vertices[k].ratio) / span : 0);
    // Kept before ToWorld replaces `position` with the place in the world.
    info.localPosition = info.position;
    ToWorld(*frame, info);
    return true;
}

bool ObjRopes_G::GetNearestRopeInfos(const Vec3f& pos, ColRopeInfo_G& info, const Vec3f* eye, f32 bound) const {
    Node_Z* frame = node.Get();
    if (!frame) return false;
    const Vec3f local = frame->GetInverseWorldMatrix() * pos;
    // `bound` is compared with squared distances: 4 finds places nearer than 2 units. Zero or less
    // means almost no limit.
    f32 best = bound > 0 ? bound : 1e10f;
    bool found = false;
    for (s32 k = 0; k + 1 < vertices.GetSize(); ++k) {
        const Vec3f &from = vertices[k].position, way = vertices[k + 1].position - from;
        const f32 along = (local - from) * way, whole = way.GetNorm2();
        // Only a foot of the perpendicular that lies on the piece counts, so a point beyond both
        // ends of each piece finds nothing. The last test also prevents a division by zero.
        if (along < 0 || along > whole || whole == 0) continue;
        const Vec3f foot = from + way * (along / whole);
        const f32 distance2 = (foot - local).GetNorm2();
        if (distance2 >= best) continue;
        // Comes last, so that only a place nearer than the best so far costs a collision test.
        if (eye && testCollisions && IsSightBlocked(*frame, *eye, frame->GetWorldMatrix() * foot)) continue;
        info = Between(k, along / whole);
        best = distance2;
        found = true;
    }
    if (found) ToWorld(*frame, info);
    return found;
}

// ---- Sag

f32 ObjRopes_G::PartOf(const ObjRopesSegment_G& segment, f32 ratio) const {
    // With a segment from 0.2 to 0.6, ratio 0.3 gives 0.25. The segment must not have zero length.
    const f32 from = vertices[segment.first].ratio;
    return (ratio - from) / (vertices[segment.last].ratio - from);
}

void ObjRopes_G::PressDown(const ColRopeInfo_G& place, f32 weight) {
    constexpr f32 Taut = 1.001f, NearEnd = 0.02f;
    for (ObjRopesSegment_G& segment : segments) {
        // A vertex shared by two segments belongs to the later one, so at most one of them carries
        // the load.
        if (place.vertex < segment.first || place.vertex >= segment.last) {
            segment.loaded = false;
            segment.target = 0;
        } else if (segment.curveLength > Taut * segment.chordLength) {
            const f32 apex = PartOf(segment, place.ratio);
            // Within 2% of an end, the segment keeps its shape and target. This also keeps
            // ShapeSag from dividing by a value near 0.
            segment.loaded = apex > NearEnd && apex < 1 - NearEnd;
            if (!segment.loaded) continue;
            ShapeSag(segment, apex);
            // With a rigidity of 0.25 and a weight of 1, the target is 0.75; a fully rigid rope
            // gets 0.
            segment.target = (1 - rigidity) * weight;
        }
    }
}

/// Sets the sagged shape: straight lines from the load to both ends of the segment. With a `stretch` of 1, the load
/// moves along an ellipse with these ends as its foci.
void ObjRopes_G::ShapeSag(const ObjRopesSegment_G& segment, f32 apex) {
    const Vec3f start = vertices[segment.first].rest, chord = vertices[segment.last].rest - start;
    // Perpendicular to the chord and pointing downwards, so that a sloping rope sags correctly,
    // too.
    Vec3f down = (VEC3F_UP ^ chord) ^ chord;
    down.CNormalize();
    const f32 halfCurve = segment.curveLength / 2, halfChord = segment.chordLength / 2;
    const f32 offMiddle = segment.chordLength * (0.5f - apex) / halfCurve;
    // With a curve of 10, a chord of 8 and the load in the middle, the depth is sqrt(25 - 16) = 3,
    // and each side is 5 long, as in a 3-4-5 triangle. PressDown ensures that the curve is longer
    // than the chord, so the root is real.
    const f32 depth =
        std::sqrt((halfCurve * halfCurve - halfChord * halfChord) * (1 - offMiddle * offMiddle)) * stretch;
    for (s32 k = segment.first + 1; k < segment.last; ++k) {
        const f32 part = PartOf(segment, vertices[k].ratio);
        // The depth is full at the load and falls evenly to 0 at both ends. With the load at 0.25,
        // a vertex at 0.125 gets half of it.
        vertices[k].sagged =
            start + chord * part + down * (depth * (part < apex ? part / apex : (1 - part) / (1 - apex)));
    }
}

void ObjRopes_G::LetGo() {
    // Only the target changes; the next calls of Swing bring the rope back up.
    for (ObjRopesSegment_G& segment : segments) segment.target = 0;
}

void ObjRopes_G::Swing(f32 dt) {
    constexpr f32 Still = 0.001f;
    for (ObjRopesSegment_G& segment : segments) {
        // Resting segments need this, too: a segment that rests under its load must move again when the load goes.
        segment.acceleration = spring * (segment.target - segment.sag) - friction * segment.speed;
        // The load counts for one call only, so PressDown must report it again before each Swing.
        // A loaded segment is updated even at rest, since its sagged shape changes as the load
        // moves.
        const bool loaded = std::exchange(segment.loaded, false);
        if (!loaded && Abs(segment.speed) <= Still && Abs(segment.acceleration) <= Still) continue;
        // The sag uses the speed just updated. From rest, with a target of 0.5, a spring of 20 and
        // a dt of 0.1, the acceleration is 10, the speed becomes 1 and the sag 0.1.
        segment.speed += segment.acceleration * dt;
        segment.sag += segment.speed * dt;
        for (s32 k = segment.first + 1; k < segment.last; ++k) {
            ObjRopesVertex_G& vertex = vertices[k];
            // A sag of 0 is the rest shape and 1 the sagged one; the ends of the segment don't
            // move.
            vertex.position = vertex.rest + (vertex.sagged - vertex.rest) * segment.sag;
        }
    }
}
