/// The kinds of keys that tracks consist of (see Keyframer_Z.h): how each is stored, and how values between two keys
/// are computed.
#pragma once

#include "DataReader_Z.h"
#include "Numbers_Z.h"
#include "ResourceObject_Z.h"
#include <array>
#include <bit>

namespace KeyTrackFlag {
enum : u16 { Step = 0x8 }; ///< values hold until the next key
}

// ---- How keys store their values

inline constexpr f32 KeySteps = 4096; ///< per unit, in Comp_Z and KeyFloatLinear_Z

/// The components of a T, stored in 16 bits each in steps of 1/4096: from -8 to just below 8.
template <class T>
struct Comp_Z {
    static constexpr size_t Size = sizeof(T) / sizeof(f32);
    s16 parts[Size];

    Comp_Z() = default;
    Comp_Z(const T& value) {
        auto all = std::bit_cast<std::array<f32, Size>>(value);
        for (size_t i = 0; i < Size; ++i) parts[i] = TruncToS16(all[i] * KeySteps);
    }
    operator T() const {
        std::array<f32, Size> all;
        for (size_t i = 0; i < Size; ++i) all[i] = f32(parts[i]) * (1.0f / KeySteps);
        return std::bit_cast<T>(all);
    }
};

template <class T>
void ReadKeyValue(DataReader_Z& in, T& out) {
    std::array<f32, sizeof(T) / sizeof(f32)> all;
    for (f32& part : all) part = in.F32();
    out = std::bit_cast<T>(all);
}
template <class T>
void ReadKeyValue(DataReader_Z& in, Comp_Z<T>& out) {
    for (s16& part : out.parts) part = in.S16();
}

// ---- Keys

/// What all keys have in common. `Get` gives a key's value, and `Between` the value between two keys.
struct KeyBase_Z {
    static constexpr bool IsFlagged = true; ///< the track begins with a flag word
    f32 time;

    bool IsStep(u16 trackFlags) const { return trackFlags & KeyTrackFlag::Step; }

protected:
    /// The size of a stored key: its time and its value, padded to whole words of 32 bits.
    static constexpr u32 Size(size_t valueSize) { return AlignUp(4 + u32(valueSize), 4); }
};

/// Keys with linear interpolation between them.
template <class T, class Stored = T>
struct KeyLinear_Z : KeyBase_Z {
    using Value = T;
    static constexpr u32 FileSize = KeyBase_Z::Size(sizeof(Stored));
    Stored value;

    /// Reads the time and the value.
    void Load(DataReader_Z& in) {
        time = in.F32();
        ReadKeyValue(in, value);
        in.Skip(FileSize - 4 - sizeof(Stored));
    }
    T Get() const { return value; }
    template <class Key>
    static T Between(const Key& a, const Key& b, f32 u) {
        return Mix(a.Get(), b.Get(), u);
    }

private:
    template <class V>
    static V Mix(const V& a, const V& b, f32 u) {
        return a + (b - a) * u;
    }
    static Vec4f Mix(const Vec4f& a, const Vec4f& b, f32 u) {
        return {Mix(a.x, b.x, u), Mix(a.y, b.y, u), Mix(a.z, b.z, u), Mix(a.w, b.w, u)};
    }
};

/// Keys with cubic curves between them. A tangent is the slope at one end of a segment: how much the value would change
/// over the whole segment if it kept that slope.
template <class T, class Stored = T>
struct KeyCurve_Z : KeyBase_Z {
    using Value = T;
    static constexpr u32 FileSize = KeyBase_Z::Size(3 * sizeof(Stored));
    Stored value, inTangent, outTangent;

    /// Reads the time, the value, and the tangents towards the key and away from it.
    void Load(DataReader_Z& in) {
        time = in.F32();
        LoadCurve(in);
        in.Skip(FileSize - 4 - 3 * sizeof(Stored));
    }
    void Set(const T& newValue, const T& newIn, const T& newOut) {
        value = newValue, inTangent = newIn, outTangent = newOut;
    }
    T Get() const { return value; }
    static T Between(const KeyCurve_Z& a, const KeyCurve_Z& b, f32 u) {
        const Segment s(a, b);
        return s.start + (s.pace + (s.bend + s.twist * u) * u) * u;
    }
    /// The curve's slope at `u`, which runs from 0 to 1 over the segment: how much the value would change over the
    /// whole segment if it kept this slope.
    static T Slope(const KeyCurve_Z& a, const KeyCurve_Z& b, f32 u) {
        const Segment s(a, b);
        return s.pace + (s.bend * 2.0f + s.twist * (3.0f * u)) * u;
    }

protected:
    void LoadCurve(DataReader_Z& in) {
        ReadKeyValue(in, value);
        ReadKeyValue(in, inTangent);
        ReadKeyValue(in, outTangent);
    }

private:
    struct Segment {
        T start, pace, bend, twist;
        Segment(const KeyCurve_Z& a, const KeyCurve_Z& b) : start(a.value), pace(a.outTangent) {
            const T end = b.value, endPace = b.inTangent;
            const T way = end - start;
            bend = way * 3.0f - pace * 2.0f - endPace;
            twist = pace + endPace - way * 2.0f;
        }
    };
};

using KeyFloat_Z = KeyCurve_Z<f32>;
using KeyFloatComp_Z = KeyCurve_Z<f32, Comp_Z<f32>>;
using KeyVec3f_Z = KeyCurve_Z<Vec3f>;
using KeyVec3fComp_Z = KeyCurve_Z<Vec3f, Comp_Z<Vec3f>>;
using KeyFloatLinearComp_Z = KeyLinear_Z<f32, Comp_Z<f32>>;
using KeyVec2fLinear_Z = KeyLinear_Z<Vec2f>;
using KeyVec2fLinearComp_Z = KeyLinear_Z<Vec2f, Comp_Z<Vec2f>>;
using KeyVec3fLinear_Z = KeyLinear_Z<Vec3f>;
using KeyVec4fLinearComp_Z = KeyLinear_Z<Vec4f, Comp_Z<Vec4f>>;

/// Values in units of 1/4096. No stored data has such keys.
struct KeyFloatLinear_Z : KeyLinear_Z<f32> {
    f32 Get() const { return value * (1.0f / KeySteps); }
};

/// Vectors of four components. Between two keys, the last component is always 1.
struct KeyVec4fLinear_Z : KeyLinear_Z<Vec4f> {
    static Vec4f Between(const KeyVec4fLinear_Z& a, const KeyVec4fLinear_Z& b, f32 u) {
        Vec4f value = KeyLinear_Z::Between(a, b, u);
        value.w = 1.0f;
        return value;
    }
};

/// Keys that are stored with their time in frames. Each has its own flag that makes its value hold until the next key.
struct KeyExtVec3f_Z : KeyVec3f_Z {
    static constexpr u16 Step = 0x80;
    u16 flags = 0;

    /// Reads the frame (1/60 s), flags, value and tangents.
    void Load(DataReader_Z& in) {
        time = f32(in.S16()) / 60.0f;
        flags = in.U16();
        LoadCurve(in);
    }
    bool IsStep(u16) const { return flags & Step; }
};

/// Rotations, each component in steps of 1/2000.
struct KeyRot_Z : KeyBase_Z {
    using Value = Quat;
    static constexpr bool IsFlagged = false;
    static constexpr u32 FileSize = 12;
    s16 x, y, z, w;

    /// Reads the time and a quaternion.
    void Load(DataReader_Z& in);
    void Set(const Quat& q);
    Quat Get() const;
    static Quat Between(const KeyRot_Z& a, const KeyRot_Z& b, f32 u) { return Slerp(a.Get(), b.Get(), u); }
};

/// Rotations stored as three angles, each of which follows its own curve.
struct KeyBezierRot_Z : KeyVec3f_Z {
    using Value = Quat;
    static constexpr bool IsFlagged = false;

    Quat Get() const { return FromAngles(value); }
    static Quat Between(const KeyBezierRot_Z& a, const KeyBezierRot_Z& b, f32 u) {
        return FromAngles(KeyVec3f_Z::Between(a, b, u));
    }

private:
    static Quat FromAngles(const Vec3f& angles) {
        Quat q;
        q.SetEular(angles);
        return q;
    }
};

/// Keys whose values hold until the next key.
template <class T>
struct KeyStep_Z : KeyBase_Z {
    using Value = T;
    static constexpr bool IsFlagged = false;
    static constexpr u32 FileSize = 8;

    bool IsStep(u16) const { return true; }
    template <class Key>
    static T Between(const Key& a, const Key&, f32) {
        return a.Get();
    }
};
struct KeyFlag_Z : KeyStep_Z<u32> {
    u32 value;

    /// Reads the time and the value.
    void Load(DataReader_Z& in) { time = in.F32(), value = in.U32(); }
    u32 Get() const { return value; }
};
struct KeyHdl_Z : KeyStep_Z<BaseObject_ZHdl> {
    Link_Z<BaseObject_Z> value;

    /// Reads the name of the resource, and the time.
    void Load(DataReader_Z& in) { value.Load(in), time = in.F32(); }
    BaseObject_ZHdl Get() const { return value.GetHandle(); }
};
