/*
 * Serializes particle emitters by appending fields in a fixed order, without names or tags, so
 * moving one would shift all that follows. ParticlesWriter writes its SprayWriters behind a count,
 * and GetData makes the matching data for nodes. The two colour curves go through LinearTrack, the
 * others through PackedLinearTrack.
 */
#include "ParticlesWriter.h"
#include "ObjectDataWriter.h"

/// A track of straight lines between values of 16 bits.
template <class T>
static ByteWriter PackedLinearTrack(const Keys<T>& keys) {
    constexpr u16 LinearFlags = 2;
    ByteWriter out;
    out.U16(LinearFlags).U32(u32(keys.size()));
    for (const auto& key : keys) {
        out.F32(key.time);
        // With 12 bits for the fraction, 1.5 becomes 6144, and the largest value is 32767 / 4096,
        // just under 8.
        for (f32 part : std::bit_cast<std::array<f32, sizeof(T) / sizeof(f32)>>(key.value)) out.Fixed16(part, 12);
        // A single value takes 2 bytes after the 4 of its time; two more bring the key to 8, a
        // multiple of four.
        if (sizeof(T) == sizeof(f32)) out.Zeros(2);
    }
    return out;
}

SprayWriter::operator ByteWriter() const {
    ByteWriter out;
    out.S16(maxParticles).S16(rate).Zeros(4).F32(speed).F32(spin).V4({a, b, c, d}).F32(duration).F32(life);
    out.F32(width).F32(height).F32(wobbleAmplitude).F32(wobblePeriod).F32(variation);
    out.F32(gravity).F32(bounce).F32(friction).U32(flags);
    out.Append(PackedLinearTrack(emitterCurve)).Append(PackedLinearTrack(emissionCurve));
    out.Append(PackedLinearTrack(particleCurve)).Append(PackedLinearTrack(heightCurve));
    out.Append(LinearTrack(emissionColorCurve)).Append(LinearTrack(colorCurve));
    return out.Append(PackedLinearTrack(gravityCurve)).Link(material);
}

ParticlesWriter::operator ByteWriter() const {
    ByteWriter out;
    out.U32(u32(emitters.size()));
    for (const SprayWriter& emitter : emitters) out.Append(emitter);
    out.U32(u32(planes.size()));
    for (const Mat4x4& plane : planes) out.M44(plane);
    return out.F32(0);
}

ObjectHeader ParticlesWriter::GetHeader(const std::string& name, const std::string& data, f32 fadeOut) {
    return {.name = name, .defaultData = data, .type = PARTICLES_Z, .flags = ObjectFlag::Ambience, .fadeOut = fadeOut};
}

ByteWriter ParticlesWriter::GetData(f32 fadeIn) const {
    ByteWriter out = ObjectDataWriter{.flags = ObjectDataFlag::DrawsItself};
    out.V3(VEC3F_NULL).F32(1).F32(0).F32(fadeIn).U32(u32(emitters.size()));
    // One number for each emitter, in the order of `emitters`, so this data must be made again
    // when they change.
    for (const SprayWriter& emitter : emitters) out.S16(emitter.maxParticles);
    return out.U32(0);
}
