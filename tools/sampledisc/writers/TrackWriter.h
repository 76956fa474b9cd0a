/// Writes tracks of keys. The keys must be in the order of their times.
#pragma once

#include "ByteWriter.h"

/// A key of a track: a time, usually in seconds, and the value at that time.
template <class T>
struct KeyWriter {
    f32 time;
    T value;
};
template <class T>
using Keys = std::vector<KeyWriter<T>>;

/// A key of a cubic curve. A tangent is how much the value would change over the whole segment at the speed that it has
/// here.
template <class T>
struct CurveKeyWriter {
    f32 time;
    T value, in{}, out{};
};
template <class T>
using CurveKeys = std::vector<CurveKeyWriter<T>>;

struct MessageWriter {
    s32 id = 0;
    u32 value = 0;
    std::string resource{}; ///< if this isn't empty, a link to the resource is written in place of `value`
    u32 extra = 0;
    f32 volume = 1;
    std::string name{};
};

inline constexpr u16 CurveFlags = 1;

ByteWriter CurveTrack(const CurveKeys<Vec3f>& keys);
// `PackedCurveTrack` stores values in 16 bits: from -8 to just below 8.
ByteWriter PackedCurveTrack(const CurveKeys<Vec3f>& keys);
ByteWriter PackedCurveTrack(const CurveKeys<f32>& keys, u16 flags = CurveFlags);
ByteWriter LinearTrack(const Keys<Vec3f>& keys);
ByteWriter RotationTrack(const Keys<Quat>& keys);
/// Rotations as curves of three angles.
ByteWriter AngleTrack(const CurveKeys<Vec3f>& keys);
ByteWriter MessageTrack(const Keys<MessageWriter>& keys);
