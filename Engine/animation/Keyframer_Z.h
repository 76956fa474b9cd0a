/// Tracks of keys: values that change with time, and messages that are sent at certain times.
///
/// - Keys are sorted by time, usually in seconds from the start of the track. A key starts a new segment; two keys at
///   the same time make the value jump. After the last key, the value stays the same.
/// - A function with a `hint` starts its search there, and answers the hint for the next call. Start with 1, pass each
///   answer on while time moves forward, and start with 1 again when it has gone back. A time before the hint's segment
///   gives the last key's value.
/// - Evaluating a track without keys leaves `out` as it was.
/// - `GetCctValue` evaluates some of the keys as if they were a track of their own: `count` keys from index `start`.
///   Whoever loads such a range checks that it lies in the track.
#pragma once

#include "DynArray_Z.h"
#include "Keys_Z.h"
#include "Message_Z.h"
#include <span>

/// For loaders: whether the keys are sorted by time, and their times and three-dimensional values are finite.
template <class Key>
bool AreKeysSound(const Key* keys, s32 count) {
    for (s32 i = 0; i < count; ++i) {
        if (!std::isfinite(keys[i].time) || (i > 0 && keys[i].time < keys[i - 1].time)) return false;
        if constexpr (std::is_base_of_v<KeyVec3f_Z, Key>) {
            if (!std::isfinite((keys[i].value + keys[i].inTangent + keys[i].outTangent).GetNorm2())) return false;
        } else if constexpr (std::is_same_v<KeyVec3fLinear_Z, Key>) {
            if (!std::isfinite(keys[i].value.GetNorm2())) return false;
        }
    }
    return true;
}

template <class Key>
class Keyframer_Z {
public:
    using Relocatable_Z = void;
    using Value = typename Key::Value;

    Keyframer_Z() = default;
    explicit Keyframer_Z(u16 flags) : Flags(flags) {}

    /// Reads the flags, if this kind of track has any, and then the keys.
    void Load(DataReader_Z& in) {
        if constexpr (Key::IsFlagged) Flags = in.U16();
        LoadArray(in, Keys, Key::FileSize);
    }
    void Flush() { Keys.Flush(); }
    bool IsEmpty() const { return Keys.IsEmpty(); }
    /// Makes room for `count` keys in all. Keys beyond that are cut off.
    void SetReserve(s32 count) { Keys.SetReserve(count); }

    s32 GetValue(f32 time, Value& out, s32 hint = 1) const { return GetCctValue(0, Keys.GetSize(), time, out, hint); }
    /// The value at `time`; `otherwise` for a track without keys.
    Value GetValueOr(f32 time, Value otherwise) const {
        GetValue(time, otherwise);
        return otherwise;
    }
    s32 GetCctValue(s32 start, s32 count, f32 time, Value& out, s32 hint = 1) const {
        if (count <= 0) return hint;
        const Key* keys = Keys.begin() + start;
        s32 next = FindNext(keys, count, time, hint);
        const Key& from = keys[next - 1];
        out = next == count || from.IsStep(Flags) ? from.Get()
                                                  : Key::Between(from, keys[next], Part(from, keys[next], time));
        return next;
    }
    /// Finds the value at `time`, and whether it is rising or falling there. On a track with one key, its tangent
    /// decides that.
    s32 GetValue(f32 time, Value& out, bool& rising) const {
        const s32 count = Keys.GetSize();
        if (count == 0) return 1;
        const s32 next = GetValue(time, out);
        if (count == 1) {
            rising = Value(Keys[count - 1].inTangent) >= 0.0f;
        } else if (next == count || Keys[next - 1].IsStep(Flags)) {
            rising = true;
        } else {
            const Key &from = Keys[next - 1], &to = Keys[next];
            rising = Key::Slope(from, to, Part(from, to, time)) >= 0.0f;
        }
        return next;
    }
    /// The change per second, on a track with linear interpolation; 0 while the value stays the same.
    void GetDerivate(f32 time, Value& out) const {
        out = Value{};
        const s32 count = Keys.GetSize();
        if (count == 0) return;
        const s32 next = FindNext(Keys.begin(), count, time, 1);
        if (next == count || Keys[next - 1].IsStep(Flags)) return;
        const Key &from = Keys[next - 1], &to = Keys[next];
        out = (to.Get() - from.Get()) * (1.0f / (to.time - from.time));
    }

    u16 Flags = 0;
    DynArray_Z<Key, 16> Keys;

private:
    /// The index of the key that ends the segment around `time`; `count` when there is no such segment.
    static s32 FindNext(const Key* keys, s32 count, f32 time, s32 hint) {
        s32 next = Clamp(hint, 1, count);
        while (next < count && !(keys[next - 1].time <= time && time < keys[next].time)) ++next;
        return next;
    }
    static f32 Part(const Key& from, const Key& to, f32 time) { return (time - from.time) / (to.time - from.time); }
};

using KeyframerFloat_Z = Keyframer_Z<KeyFloat_Z>;
using KeyframerFloatComp_Z = Keyframer_Z<KeyFloatComp_Z>;
using KeyframerFloatLinear_Z = Keyframer_Z<KeyFloatLinear_Z>;
using KeyframerFloatLinearComp_Z = Keyframer_Z<KeyFloatLinearComp_Z>;
using KeyframerVec2fLinear_Z = Keyframer_Z<KeyVec2fLinear_Z>;
using KeyframerVec2fLinearComp_Z = Keyframer_Z<KeyVec2fLinearComp_Z>;
using KeyframerVec3f_Z = Keyframer_Z<KeyVec3f_Z>;
using KeyframerVec3fComp_Z = Keyframer_Z<KeyVec3fComp_Z>;
using KeyframerExtVec3f_Z = Keyframer_Z<KeyExtVec3f_Z>;
using KeyframerVec3fLinear_Z = Keyframer_Z<KeyVec3fLinear_Z>;
using KeyframerVec4fLinear_Z = Keyframer_Z<KeyVec4fLinear_Z>;
using KeyframerVec4fLinearComp_Z = Keyframer_Z<KeyVec4fLinearComp_Z>;
using KeyframerRot_Z = Keyframer_Z<KeyRot_Z>;
using KeyframerBezierRot_Z = Keyframer_Z<KeyBezierRot_Z>;
using KeyframerFlag_Z = Keyframer_Z<KeyFlag_Z>;

/// A track of resources, such as pictures that replace each other.
class KeyframerHdl_Z : public Keyframer_Z<KeyHdl_Z> {
public:
    /// Finds the resources that the keys name. Call it after loading.
    void UpdateLinks() {
        for (KeyHdl_Z& key : Keys) key.value.Update();
    }
    void MarkHandles() const {
        for (const KeyHdl_Z& key : Keys) key.value.MarkHandles();
    }
};

struct KeyMessage_Z {
    using Relocatable_Z = void;
    static constexpr u32 FileSize = 8; ///< without its messages
    f32 time;
    DynArray_Z<Message_Z> messages;

    /// Reads the time and the messages.
    void Load(DataReader_Z& in);
};

/// A track of messages. Most functions search a span of time: it includes a key at `from`, but not one at `to`. If `to`
/// is `period` (the length of the track) or later, the span includes all the remaining keys. If `to` is before `from`,
/// the span passes the end of a looping track and continues at its start.
class KeyframerMessage_Z {
public:
    using Relocatable_Z = void;

    void Load(DataReader_Z& in) { LoadArray(in, Keys, KeyMessage_Z::FileSize); }
    /// Finds the resources that messages name.
    void EndLoad();
    /// Does the same for a track that is loaded later, when it is needed (BaseObject_Z::EndLoadLinks). Only finds
    /// resources that are among the links of `owner`, the track's animation.
    void EndLinks(const ResourceObject_Z& owner);
    void MarkHandles() const;
    void Flush() { Keys.Flush(); }
    bool IsEmpty() const { return Keys.IsEmpty(); }

    /// Calls `visit` with each message of a span and the time of its key.
    template <class Visit>
    void ForEach(f32 from, f32 to, f32 period, Visit visit) const {
        ForEach(0, Keys.GetSize(), from, to, period, visit);
    }
    template <class Visit>
    void ForEach(s32 start, s32 count, f32 from, f32 to, f32 period, Visit visit) const {
        if (count <= 0) return;
        const auto pass = [&](f32 spanFrom, f32 spanTo) {
            for (const KeyMessage_Z& key : KeysIn({Keys.begin() + start, size_t(count)}, spanFrom, spanTo, period))
                for (const Message_Z& message : key.messages) visit(message, key.time);
        };
        if (from <= to) return pass(from, to);
        pass(from, period);
        pass(0.0f, to);
    }
    /// Adds the messages of a span to `out`: only those with the given id, or all for -1.
    void GetValue(f32 from, f32 to, f32 period, MessageList_Z& out, s32 id = -1) const;
    void GetCctValue(s32 start, s32 count, f32 from, f32 to, f32 period, MessageList_Z& out) const;
    /// In a span, finds the first message with the id and the value of `pattern`. Here, `to` can't be before `from`.
    bool Get(f32 from, f32 to, f32 period, const Message_Z& pattern, RegMessage_Z& out) const;

    DynArray_Z<KeyMessage_Z> Keys;

private:
    /// The keys of a span that doesn't pass the end of the track: `to` isn't before `from`.
    static std::span<const KeyMessage_Z> KeysIn(std::span<const KeyMessage_Z> keys, f32 from, f32 to, f32 period);
};
