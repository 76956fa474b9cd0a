/*
 * Evaluates curves made of cubic Bézier segments that share one array of points, and converts
 * between a ratio of the curve's length, a segment and a place in space. Segments come from Load
 * with their lengths stored, or from BuildSpline, which places the control points and measures
 * each segment as eight chords. Queries along the curve walk the segment lengths to find a
 * segment, then its chords to find the curve's parameter. These queries need points, chords,
 * segment lengths and total to agree, so whoever moves a point must measure its segments and the
 * total again.
 */
#include "Spline_Z.h"
#include "Log_Z.h"
#include "NameText_Z.h"
#include "Node_Z.h"
#include <algorithm>

constexpr f32 ChordStep = 1.0f / SplineSeg_Z::NbChords;
constexpr f32 Third = 0.33333334f, TwoThirds = 0.6666667f;
constexpr f32 ShortestTangent = 1e-6f;
/// The most points that BuildSpline takes. It adds two control points for each segment, and indices have 16 bits.
constexpr s32 MostPointsToBuild = 0x10000 / 3;

// One segment as a polynomial in t. The start is d, and a + b + c + d is the end.
struct Spline_Z::Cubic {
    Vec3f a, b, c, d;
    Vec3f At(f32 t) const { return ((a * t + b) * t + c) * t + d; }
};

// Without a node, the point stays in the spline's own space.
static Vec3f InWorld(const Node_ZHdl& carrier, const Vec3f& point) {
    const Node_Z* node = carrier.Get();
    return node ? node->GetWorldMatrix() * point : point;
}

static f32 WorldScale(const Node_ZHdl& carrier) {
    const Node_Z* node = carrier.Get();
    return node ? node->GetWorldScale() : 1.0f;
}

Spline_Z::Spline_Z() {
    geometryType = SPLINE_Z;
    EnableFlag(ObjectFlag::NoCollisionGrid);
}

// ---- Loading and building

/// start, end, first and second control point (16 bits each), a word for the tools, length
/// 8 chords: start, end, length
void SplineSeg_Z::Load(DataReader_Z& in) {
    for (u16* point : {&P0, &P3, &C1, &C2}) *point = in.U16();
    in.Skip(4);
    Length = in.F32();
    // A braced list is evaluated from left to right, so the three reads follow the order in the
    // file.
    for (Chord& chord : Chords) chord = {in.V3(), in.V3(), in.F32()};
}

/// points, segments, four words for the tools, total length
void Spline_Z::Load(DataReader_Z& in) {
    LoadArray(in, points, 12, &DataReader_Z::V3);
    LoadArray(in, segments, SplineSeg_Z::FileSize);
    in.Skip(16);
    length = in.F32();

    // Later methods use the indices unchecked, so a spline that fails here is emptied. A length of
    // 0 passes, and divisions by the length have to allow for it.
    if (!IsSound()) in.Fail("a spline with points or lengths that can't be");
    if (in.IsFailed()) return Empty();
    if (length == 0) LogLine("Spline %s has no length", NameText(GetName()));
}

bool Spline_Z::IsSound() const {
    // The comparison also rejects NaN.
    const auto isLength = [](f32 value) { return value >= 0 && std::isfinite(value); };
    // The squared norm is finite only if all three coordinates are, and small enough to be
    // squared.
    const auto isPlace = [](const Vec3f& point) { return std::isfinite(point.GetNorm2()); };
    const auto isSegment = [&](const SplineSeg_Z& segment) {
        return std::max({segment.P0, segment.P3, segment.C1, segment.C2}) < points.GetSize() &&
               isLength(segment.Length) && std::ranges::all_of(segment.Chords, isLength, &SplineSeg_Z::Chord::Length);
    };
    return isLength(length) && std::ranges::all_of(points, isPlace) && std::ranges::all_of(segments, isSegment);
}

void Spline_Z::Empty() {
    points.Empty();
    segments.Empty();
    length = 0;
}

void Spline_Z::Clean() {
    Object_Z::Clean();
    Empty();
    DisableFlag(SplineFlag::Closed);
}

/// The tangent at a point: parallel to the line between its neighbours, and as long as the distance to the nearer one.
/// 0 where the curve turns straight back.
static Vec3f Tangent(const Vec3f& before, const Vec3f& point, const Vec3f& after) {
    const Vec3f across = (after - before) * 0.5f;
    // Dividing by the length of `across` cancels its factor 0.5. For points at 0, 1 and 4 on a
    // line, `across` is 2 and the nearer distance 1, so the tangent is 1.
    return across * (Min((point - before).GetNorm(), (after - point).GetNorm()) * InvSqrt(across.GetNorm2()));
}

void Spline_Z::BuildSpline(const DynArray_Z<Vec3f>& through) {
    const s32 n = through.GetSize();
    // n points need n - 1 segments with two control points each, 3n - 2 points in all. Fewer than
    // two points, too many, or no room leave the spline empty.
    if (n < 2 || n > MostPointsToBuild || !points.SetSize(3 * n - 2) || !segments.SetSize(n - 1)) return Empty();
    for (s32 k = 0; k < n; ++k) points[k] = through[k];

    // The control points follow, two for each segment.
    s32 next = n;
    points[next++] = points[0] + (points[1] - points[0]) * 0.5f * Third;
    for (s32 k = 1; k < n - 1; ++k) {
        const Vec3f tangent = Tangent(points[k - 1], points[k], points[k + 1]);
        // The two control points around an inner point lie on one line with it, which keeps the
        // direction of the curve continuous there. They are the second of segment k - 1 and the
        // first of segment k. With n = 3, point 1 gets the indices 4 and 5.
        points[next++] = points[k] - tangent * TwoThirds;
        points[next++] = points[k] + tangent * Third;
    }
    points[next] = points[n - 1] - (points[n - 1] - points[n - 2]) * 0.5f * Third;

    EnableFlag(SplineFlag::Built);
    length = 0;
    for (s32 k = 0; k < n - 1; ++k) {
        segments[k] = {u16(k), u16(k + 1), u16(n + 2 * k), u16(n + 2 * k + 1), 0, {}};
        CalcLength(k);
        length += segments[k].Length;
    }
}

// ---- One segment

Spline_Z::Cubic Spline_Z::GetCubic(s32 k) const {
    const SplineSeg_Z& segment = segments[k];
    const Vec3f &p0 = points[segment.P0], &p3 = points[segment.P3], &c1 = points[segment.C1], &c2 = points[segment.C2];
    // The Bézier form multiplied out by powers of t. In one dimension, the points 0, 1, 2, 3 give
    // a = 0, b = 0, c = 3, d = 0, which is 3t.
    return {-p0 + c1 * 3 - c2 * 3 + p3, p0 * 3 - c1 * 6 + c2 * 3, c1 * 3 - p0 * 3, p0};
}

void Spline_Z::GetParam(s32 k, Vec3f& a, Vec3f& b, Vec3f& c, Vec3f& d) const {
    const Cubic curve = GetCubic(k);
    a = curve.a, b = curve.b, c = curve.c, d = curve.d;
}

void Spline_Z::CalcLength(s32 k) {
    const Cubic curve = GetCubic(k);
    SplineSeg_Z& segment = segments[k];
    segment.Length = 0;
    Vec3f from = curve.d;
    for (s32 i = 0; i < SplineSeg_Z::NbChords; ++i) {
        const Vec3f to = curve.At(f32(i + 1) * ChordStep);
        segment.Chords[i] = {from, to, (to - from).GetNorm()};
        segment.Length += segment.Chords[i].Length;
        from = to;
    }
}

f32 Spline_Z::CalcSplineLen(const Vec3f& a, const Vec3f& b, const Vec3f& c, const Vec3f& d, f32 t) {
    constexpr f32 AllOfIt = 0.999999f;
    const Cubic curve{a, b, c, d};
    f32 sum = 0;
    Vec3f from = d;
    for (s32 i = 1; i <= SplineSeg_Z::NbChords; ++i) {
        const f32 end = f32(i) * ChordStep;
        const Vec3f to = curve.At(end);
        const f32 chord = (to - from).GetNorm();
        // Inside a chord, length grows in proportion to t. For t = 0.3, this returns two whole
        // chords and (0.3 - 0.25) / 0.125 = 0.4 of the third.
        if (t < AllOfIt && end > t) return sum + chord * (t - (end - ChordStep)) / ChordStep;
        sum += chord;
        from = to;
    }
    return sum;
}

/// The curve's parameter at a distance from the segment's start.
static f32 ParameterAt(const SplineSeg_Z& segment, f32 distance) {
    f32 passed = 0, t = 0;
    for (const SplineSeg_Z::Chord& chord : segment.Chords) {
        // The distance must not be negative. Then a chord of length 0 never passes this test, and
        // the division is sound. With chords of length 2, distance 5 gives 0.25 + 0.125 * 1 / 2 =
        // 0.3125. Past the last chord, the answer is 1.
        if (passed + chord.Length > distance) return t + ChordStep * (distance - passed) / chord.Length;
        passed += chord.Length;
        t += ChordStep;
    }
    return t;
}

// ---- Along the whole curve

s32 Spline_Z::FindSegment(f32& distance) const {
    s32 k = 0;
    f32 start = 0;
    // The last segment is never left, so it takes any distance beyond the end. A distance exactly
    // on a joint belongs to the next segment. With lengths 10 and 20, distance 12 becomes segment
    // 1, distance 2.
    for (; k + 1 < segments.GetSize() && start + segments[k].Length <= distance; ++k) start += segments[k].Length;
    distance -= start;
    return k;
}

f32 Spline_Z::GetValueOnTrack(f32 ratio, Vec3f& out) const {
    f32 distance = ratio * length;
    if (segments.GetSize() <= 1) {
        // A single segment takes the ratio directly as the curve's parameter, so equal steps of
        // ratio needn't be equal distances.
        out = segments.IsEmpty() ? VEC3F_NULL : GetCubic(0).At(ratio);
        return distance;
    }
    distance = Max(distance, 0.0f);
    const s32 k = FindSegment(distance);
    out = GetCubic(k).At(ParameterAt(segments[k], distance));
    // FindSegment has changed this to the distance from the start of segment k.
    return distance;
}

f32 Spline_Z::GetValueOnTrack(const Node_ZHdl& node, f32 ratio, Vec3f& out) const {
    const f32 distance = GetValueOnTrack(ratio, out);
    out = InWorld(node, out);
    return distance * WorldScale(node);
}

f32 Spline_Z::GetValueOutTrack(f32 ratio, Vec3f& out) const {
    out = VEC3F_NULL;
    if (segments.IsEmpty()) return 0;
    const bool before = ratio < 0;
    const SplineSeg_Z& segment = segments[before ? 0 : segments.GetSize() - 1];
    out = points[before ? segment.P0 : segment.P3];
    // Points away from the curve at either end, because the control point lies on the inner side.
    const Vec3f tangent = out - points[before ? segment.C1 : segment.C2];
    const f32 distance = Abs(length * (before ? ratio : ratio - 1)), reach = tangent.GetNorm();
    if (reach < ShortestTangent) return 0;
    // Goes no farther than the control point's distance from the end, but the full distance is
    // returned. With length 30, ratio 1.1 and reach 2, the point moves by 2 and the answer is 3.
    out += tangent / reach * Min(distance, reach);
    return distance;
}

s32 Spline_Z::GetSplineId(f32 ratio) const {
    f32 distance = ratio * length;
    return segments.IsEmpty() || distance < 0 ? -1 : FindSegment(distance);
}

f32 Spline_Z::GetNearestRatio(const Vec3f& pos, u32 steps) const {
    return GetTrackRatioFromNearestPoint(pos, 0, -1, steps, 0, 1).ratio;
}

Spline_Z::NearestPoint Spline_Z::GetTrackRatioFromNearestPoint(const Vec3f& pos, s32 first, s32 last, u32 steps,
                                                               f32 minRatio, f32 maxRatio) const {
    // If `first` is past the last segment, or there are no segments, the loop doesn't run and the
    // default NearestPoint is returned.
    first = Clamp(first, 0, segments.GetSize());
    if (last < 0 || last >= segments.GetSize()) last = segments.GetSize() - 1;
    f32 passed = 0;
    for (s32 s = 0; s < first; ++s) passed += segments[s].Length;

    const f32 step = 1.0f / f32(Max(steps, 1u));
    NearestPoint nearest;
    bool found = false;
    for (s32 s = first; s <= last; ++s) {
        const Cubic curve = GetCubic(s);
        Vec3f from = curve.d;
        for (u32 j = 1; j <= steps; ++j) {
            const Vec3f to = curve.At(f32(j) * step), span = to - from;
            Vec3f direction = span;
            direction.CNormalize();
            // The nearest place on this straight piece: the projection of `pos`, kept between the
            // piece's ends.
            const f32 spanLength = span.GetNorm(), along = Clamp((pos - from) * direction, 0.0f, spanLength);
            const f32 ratio = length > 0 ? (passed + along) / length : 0;
            if (ratio >= minRatio) {
                // The first piece that reaches minRatio counts even beyond maxRatio, so a narrow
                // range still gets an answer.
                if (found && ratio > maxRatio) break;
                const f32 away = (pos - from - direction * along).GetNorm();
                // When two pieces are equally near, the later one wins.
                if (!found || away <= nearest.distance) nearest = {ratio, away, s, span};
                found = true;
            }
            passed += spanLength;
            from = to;
        }
    }
    return nearest;
}

f32 Spline_Z::GetBestLength(const Node_ZHdl& node) const {
    // Adds up the chords instead of using `length`, since a loaded spline brings both and Load
    // doesn't compare them.
    f32 sum = 0;
    for (const SplineSeg_Z& segment : segments)
        for (const SplineSeg_Z::Chord& chord : segment.Chords) sum += chord.Length;
    return sum * WorldScale(node);
}

bool Spline_Z::GetSplineExtremity(const Node_ZHdl& node, Vec3f& first, Vec3f& last) const {
    // On failure, `first` and `last` keep their old values.
    if (length == 0 || segments.IsEmpty()) return false;
    first = InWorld(node, points[segments[0].P0]);
    last = InWorld(node, points[segments[segments.GetSize() - 1].P3]);
    return true;
}
