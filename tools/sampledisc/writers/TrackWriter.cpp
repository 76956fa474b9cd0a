/*
 * Turns lists of keys into the bytes of animation tracks. Each kind of track gives WriteKeys a
 * small function that appends one key's value in its own format, after the key's time. Flagged
 * then puts a word of flags in front of the curve, packed and linear tracks, while angle, rotation
 * and message tracks begin directly with the number of keys.
 */
#include "TrackWriter.h"

constexpr u16 LinearFlags = 2;
// With 12 bits for the fraction, 1.5 becomes 6144, and the smallest step is 1/4096.
constexpr u32 PackedBits = 12;

/// Writes the number of keys, then the time of each key and what `write` adds.
template <class Key, class Write>
static ByteWriter WriteKeys(const std::vector<Key>& keys, Write write) {
    ByteWriter out;
    out.U32(u32(keys.size()));
    for (const Key& key : keys) write(out.F32(key.time), key);
    return out;
}

static ByteWriter Flagged(u16 flags, const ByteWriter& keys) { return ByteWriter().U16(flags).Append(keys); }

ByteWriter AngleTrack(const CurveKeys<Vec3f>& keys) {
    return WriteKeys(keys, [](ByteWriter& out, const auto& key) { out.V3(key.value).V3(key.in).V3(key.out); });
}

ByteWriter CurveTrack(const CurveKeys<Vec3f>& keys) { return Flagged(CurveFlags, AngleTrack(keys)); }

ByteWriter PackedCurveTrack(const CurveKeys<Vec3f>& keys) {
    const auto write = [](ByteWriter& out, const auto& key) {
        for (const Vec3f& v : {key.value, key.in, key.out})
            for (f32 part : {v.x, v.y, v.z}) out.Fixed16(part, PackedBits);
        // Nine values of 16 bits take 18 bytes, and these two fill the key up to a multiple of
        // four.
        out.Zeros(2);
    };
    return Flagged(CurveFlags, WriteKeys(keys, write));
}

ByteWriter PackedCurveTrack(const CurveKeys<f32>& keys, u16 flags) {
    const auto write = [](ByteWriter& out, const auto& key) {
        for (f32 part : {key.value, key.in, key.out}) out.Fixed16(part, PackedBits);
        out.Zeros(2);
    };
    return Flagged(flags, WriteKeys(keys, write));
}

ByteWriter LinearTrack(const Keys<Vec3f>& keys) {
    return Flagged(LinearFlags, WriteKeys(keys, [](ByteWriter& out, const auto& key) { out.V3(key.value); }));
}

ByteWriter RotationTrack(const Keys<Quat>& keys) {
    return WriteKeys(keys, [](ByteWriter& out, const auto& key) {
        // The parts of a unit quaternion lie from -1 to 1, so they fit into 16 bits: 0.7071
        // becomes 1414.
        for (f32 part : {key.value.x, key.value.y, key.value.z, key.value.w}) out.S16(s16(std::lround(part * 2000)));
    });
}

ByteWriter MessageTrack(const Keys<MessageWriter>& keys) {
    return WriteKeys(keys, [](ByteWriter& out, const auto& key) {
        const MessageWriter& message = key.value;
        out.U32(1).S32(message.id);
        // The value and the link take the same place in the message, so just one of them is
        // written.
        if (message.resource.empty())
            out.U32(message.value);
        else
            out.Link(message.resource);
        out.U32(message.extra).F32(message.volume).Name(message.name);
    });
}
