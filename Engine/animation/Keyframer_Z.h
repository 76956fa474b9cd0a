/// Values that change with time: keys in the order of their times, and what lies between them.
///
/// GetValue starts to search at a hint: 1, or for as long as time only moves forward what the call before has answered.
/// Before the hint's key and behind the last one it gives the last value. A track without keys leaves `out` alone.
#pragma once

#include "DataReader_Z.h"
#include "DynArray_Z.h"
#include "Numbers_Z.h"
#include "ResourceObject_Z.h"

template <class T>
struct Key_Z {
    f32 Time;
    T Value;
};

/// The first key behind the time, or the number of keys.
template <class T>
s32 FindNextKey(const DynArray_Z<Key_Z<T>>& keys, f32 time, s32 hint) {
    const s32 count = keys.GetSize();
    s32 next = Clamp(hint, 1, count);
    while (next < count && !(keys[next - 1].Time <= time && time < keys[next].Time)) ++next;
    return next;
}

/// A track of Format::Value in straight lines from key to key.
template <class Format>
class KeyframerLinear_Z {
public:
    using Relocatable_Z = void;
    using Value = typename Format::Value;
    static constexpr u16 Steps = 0x8; ///< flag: each key's value holds until the next

    /// Flags, keys.
    void Load(DataReader_Z& in) {
        flags = in.U16();
        LoadArray(in, keys, Format::KeySize, [](DataReader_Z& from) {
            const f32 time = from.F32();
            return Key_Z<Value>{time, Format::Read(from)};
        });
    }
    bool IsEmpty() const { return keys.IsEmpty(); }
    s32 GetValue(f32 time, Value& out, s32 hint = 1) const {
        if (IsEmpty()) return hint;
        const s32 next = FindNextKey(keys, time, hint);
        const Key_Z<Value>& from = keys[next - 1];
        if (next == keys.GetSize() || flags & Steps) {
            out = from.Value;
        } else {
            const Key_Z<Value>& to = keys[next];
            out = Format::Mix(from.Value, to.Value, (time - from.Time) / (to.Time - from.Time));
        }
        return next;
    }

private:
    u16 flags = 0;
    DynArray_Z<Key_Z<Value>> keys;
};

namespace KeyFormat {
inline constexpr f32 Fixed12 = 1.0f / 4096.0f;

struct FloatComp {
    using Value = f32;
    static constexpr u32 KeySize = 8;
    static f32 Read(DataReader_Z& in) {
        const f32 value = f32(in.S16()) * Fixed12;
        in.Skip(2);
        return value;
    }
    static f32 Mix(f32 a, f32 b, f32 t) { return a + (b - a) * t; }
};
struct V2 {
    using Value = Vec2f;
    static constexpr u32 KeySize = 12;
    static Vec2f Read(DataReader_Z& in) { return in.V2(); }
    static Vec2f Mix(const Vec2f& a, const Vec2f& b, f32 t) { return a + (b - a) * t; }
};
struct V3 {
    using Value = Vec3f;
    static constexpr u32 KeySize = 16;
    static Vec3f Read(DataReader_Z& in) { return in.V3(); }
    static Vec3f Mix(const Vec3f& a, const Vec3f& b, f32 t) { return a + (b - a) * t; }
};
struct V4 {
    using Value = Vec4f;
    static constexpr u32 KeySize = 20;
    static Vec4f Read(DataReader_Z& in) { return in.V4(); }
    /// Between two keys the fourth component is 1.
    static Vec4f Mix(const Vec4f& a, const Vec4f& b, f32 t) { return Vec4f(V3::Mix(Vec3f(a), Vec3f(b), t), 1.0f); }
};
} // namespace KeyFormat

using KeyframerFloatLinearComp_Z = KeyframerLinear_Z<KeyFormat::FloatComp>;
using KeyframerVec2fLinear_Z = KeyframerLinear_Z<KeyFormat::V2>;
using KeyframerVec3fLinear_Z = KeyframerLinear_Z<KeyFormat::V3>;
using KeyframerVec4fLinear_Z = KeyframerLinear_Z<KeyFormat::V4>;
// To build: the other linear tracks, curved ones, rotations, messages, ranges of keys and rates of change.

/// Flag words, each of which holds until the next key.
class KeyframerFlag_Z {
public:
    void Load(DataReader_Z& in) {
        LoadArray(in, keys, 8, [](DataReader_Z& from) {
            const f32 time = from.F32();
            return Key_Z<u32>{time, from.U32()};
        });
    }
    bool IsEmpty() const { return keys.IsEmpty(); }
    s32 GetValue(f32 time, u32& out, s32 hint = 1) const {
        if (IsEmpty()) return hint;
        const s32 next = FindNextKey(keys, time, hint);
        out = keys[next - 1].Value;
        return next;
    }

private:
    DynArray_Z<Key_Z<u32>> keys;
};

/// Resources that take turns.
class KeyframerHdl_Z {
public:
    /// For each key its resource, then the time.
    void Load(DataReader_Z& in) {
        LoadArray(in, keys, 8, [](DataReader_Z& from) {
            Key_Z<Link_Z<BaseObject_Z>> key;
            key.Value.Load(from);
            key.Time = from.F32();
            return key;
        });
    }
    void UpdateLinks() {
        for (auto& key : keys) key.Value.Update();
    }
    void MarkHandles() const {
        for (const auto& key : keys) key.Value.MarkHandles();
    }
    bool IsEmpty() const { return keys.IsEmpty(); }
    s32 GetValue(f32 time, BaseObject_ZHdl& out, s32 hint = 1) const {
        if (IsEmpty()) return hint;
        const s32 next = FindNextKey(keys, time, hint);
        out = keys[next - 1].Value.GetHandle();
        return next;
    }

private:
    DynArray_Z<Key_Z<Link_Z<BaseObject_Z>>> keys;
};
