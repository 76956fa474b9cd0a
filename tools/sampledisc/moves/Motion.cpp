/*
 * Turns keys and waves into the keys that are played, as smooth curves or straight lines. JoinKeys
 * completes the keys and gives them tangents; Sample adds the waves to that curve and divides the
 * sum into lines. Without waves, ToCurve needs JoinKeys alone; otherwise it joins the samples
 * again. ToRotations samples angles and makes a quaternion of each sample.
 */
#include "Motion.h"
#include "Exact_Z.h"
#include "Keyframer_Z.h"
#include <algorithm>
#include <functional>
#include <set>

Vec3f Motion::ReadAngles(SourceLine& line) {
    const auto angle = [&] { return line.Number("an angle", -3600, 3600); };
    // The braces guarantee that the three calls run from left to right, so X is read first.
    return {angle(), angle(), angle()};
}

Quat Motion::ToRotation(const Vec3f& degrees) {
    // Quaternions take half the angle: 180 degrees become a quarter turn, with sine 1 and cosine
    // 0.
    const Vec3f half = degrees * (FullTurn / 720);
    return Quat(0, 0, ExactSin(half.z), ExactCos(half.z)) * Quat(0, ExactSin(half.y), 0, ExactCos(half.y)) *
           Quat(ExactSin(half.x), 0, 0, ExactCos(half.x));
}

CurveKeys<f32> Motion::FirstOf(const CurveKeys<Vec3f>& keys) {
    CurveKeys<f32> first;
    for (const auto& key : keys) first.push_back({key.time, key.value.x, key.in.x, key.out.x});
    return first;
}

bool IsPackable(const CurveKeys<Vec3f>& keys) {
    return std::ranges::all_of(keys, [](const auto& key) {
        // The tangents must fit too. A curve without keys passes.
        const Vec3f most = Max(Max(Max(key.value, -key.value), Max(key.in, -key.in)), Max(key.out, -key.out));
        return std::max({most.x, most.y, most.z}) < 7.999f;
    });
}

Motion::Beat Motion::ReadBeat(SourceLine& line) {
    const f32 times = line.Take("times") ? line.Number("how often", 0.25f, 200) : 1;
    return {times, line.Take("late") ? line.Number("the part of a wave", -1, 1) : 0};
}

/// The speed at a key, from the speeds before and after it. The motion never overshoots, and rests where it turns back.
static f32 Ease(f32 before, f32 after) { return before * after > 0 ? 2 * before * after / (before + after) : 0; }

CurveKeys<Vec3f> Motion::JoinKeys(const Timing& timing, const Vec3f& start) const {
    std::map<f32, Vec3f> all = keys;
    // emplace keeps a key that is already at 0 or, below, at the end.
    all.emplace(0.0f, start);
    if (timing.loops && all.size() > 1) all.emplace(timing.duration, all[0]);
    CurveKeys<Vec3f> curve;
    for (const auto& [time, value] : all) curve.push_back({time, value});

    const s32 segments = s32(curve.size()) - 1;
    const auto speed = [&](s32 segment) {
        // Past the ends, an eased motion is at rest. A loop wraps around instead: with 2 segments,
        // -1 becomes 1 and 2 becomes 0.
        if (!timing.loops && (segment < 0 || segment >= segments)) return VEC3F_NULL;
        const size_t from = size_t((segment + segments) % segments);
        return (curve[from + 1].value - curve[from].value) / (curve[from + 1].time - curve[from].time);
    };
    const auto pace = [&](s32 segment, s32 neighbour) {
        const Vec3f own = speed(segment), other = speed(neighbour);
        // Speeds of 1 and 3 ease to 2 * 1 * 3 / 4 = 1.5, in either order, so both sides of a key
        // agree.
        return timing.steady ? own : Vec3f(Ease(own.x, other.x), Ease(own.y, other.y), Ease(own.z, other.z));
    };
    for (s32 i = 0; i < segments; ++i) {
        auto &from = curve[size_t(i)], &to = curve[size_t(i) + 1];
        // Tangents are per segment, not per second.
        from.out = pace(i, i - 1) * (to.time - from.time);
        to.in = pace(i, i + 1) * (to.time - from.time);
    }
    return curve;
}

static Vec3f ValueAt(const CurveKeys<Vec3f>& curve, f32 time) {
    // Needs a key at or before `time`, or `from` would precede the first one; JoinKeys provides a
    // key at 0.
    const auto to = std::ranges::upper_bound(curve, time, {}, &CurveKeyWriter<Vec3f>::time), from = to - 1;
    if (to == curve.end()) return from->value;
    KeyVec3f_Z a{}, b{};
    a.Set(from->value, from->in, from->out);
    b.Set(to->value, to->in, to->out);
    return KeyVec3f_Z::Between(a, b, (time - from->time) / (to->time - from->time));
}

Keys<Vec3f> Motion::Sample(const Timing& timing, const Vec3f& start, f32 tolerance, f32 longest) const {
    constexpr f32 Shortest = 0.01f; // seconds; a straight line isn't divided into shorter ones than this
    const CurveKeys<Vec3f> curve = JoinKeys(timing, start);
    const auto at = [&](f32 time) {
        Vec3f value = ValueAt(curve, time);
        for (const Wave& wave : waves)
            value += wave.size * ExactSin(FullTurn * (wave.beat.times * time / timing.duration - wave.beat.late));
        return value;
    };
    std::set<f32> times;
    for (const auto& key : curve) times.insert(key.time);
    for (const Wave& wave : waves) {
        // Lines span at most a quarter wave, because `reach` tests just three points inside each
        // and could miss whole waves between them. 1.5 waves give 6 pieces.
        const s32 pieces = s32(std::ceil(wave.beat.times * 4));
        for (s32 i = 1; i <= pieces; ++i) times.insert(timing.duration * (f32(i) / f32(pieces)));
    }

    Keys<Vec3f> samples;
    const std::function<void(f32)> reach = [&](f32 time) {
        // These are copies, because the recursion appends to `samples` and may move its elements.
        const auto [from, value] = samples.back();
        const Vec3f way = at(time) - value;
        const auto misses = [&, from = from, value = value](f32 part) {
            return (at(from + (time - from) * part) - value - way * part).GetNorm() > tolerance;
        };
        if (time - from > 2 * Shortest && (way.GetNorm() > longest || misses(0.25f) || misses(0.5f) || misses(0.75f))) {
            // This leaves the midpoint as the last sample, from which the next call continues.
            reach((from + time) / 2);
            return reach(time);
        }
        samples.push_back({time, at(time)});
    };
    samples.push_back({0, at(0)});
    for (f32 time : times)
        if (time > 0) reach(time);
    return samples;
}

Keys<Vec3f> Motion::ToLines(const Timing& timing, const Vec3f& start) const {
    return IsEmpty() ? Keys<Vec3f>() : Sample(timing, start, 0.0005f, 4);
}

CurveKeys<Vec3f> Motion::ToCurve(const Timing& timing, const Vec3f& start, const Vec3f& offset) const {
    if (IsEmpty()) return {};
    CurveKeys<Vec3f> curve;
    if (waves.empty()) {
        curve = JoinKeys(timing, start);
    } else {
        Motion sampled;
        for (const auto& [time, value] : ToLines(timing, start)) sampled.Set(time, value);
        // The samples include a key at 0, so `start` has no effect here.
        curve = sampled.JoinKeys(timing, start);
    }
    // Tangents are differences, so the offset doesn't apply to them.
    for (auto& key : curve) key.value += offset;
    return curve;
}

Keys<Quat> Motion::ToRotations(const Timing& timing, const Quat& rest) const {
    Keys<Quat> rotations;
    if (IsEmpty()) return rotations;
    // The limit of 45 degrees preserves large turns: one line of 360 degrees would have the same
    // rotation at both ends.
    for (const auto& [time, angles] : Sample(timing, VEC3F_NULL, 0.3f, 45))
        rotations.push_back({time, ToRotation(angles) * rest});
    return rotations;
}

CurveKeys<Vec3f> Motion::ToSteps(const Vec3f& start) const {
    CurveKeys<Vec3f> steps;
    // Even an empty motion gets this key, unlike in the other conversions. Waves are ignored.
    if (!keys.contains(0.0f)) steps.push_back({0, start});
    for (const auto& [time, value] : keys) steps.push_back({time, value});
    return steps;
}
