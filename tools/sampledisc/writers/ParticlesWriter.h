/// Writes a particle effect, and its default data for nodes. Particles_Z.h explains the numbers.
#pragma once

#include "ObjectHeader.h"
#include "Particles_Z.h"
#include "TrackWriter.h"

struct SprayWriter {
    s16 maxParticles = 256, rate = 10;
    f32 speed = 1, spin = 0;
    f32 a = 0, b = 0, c = 0, d = 0;
    f32 duration = 1, life = 1;
    f32 width = 1, height = 1;
    f32 wobbleAmplitude = 0, wobblePeriod = 1, variation = 0;
    f32 gravity = 0, bounce = 0, friction = 1;
    u32 flags = EmitterFlag::Loop;
    // The values of all curves must stay below 8, except for colours.
    Keys<Vec2f> emitterCurve{};
    Keys<Vec4f> emissionCurve{}, particleCurve{};
    Keys<f32> heightCurve{}, gravityCurve{};
    Keys<Vec3f> emissionColorCurve{}, colorCurve{};
    std::string material{};

    operator ByteWriter() const;
};

struct ParticlesWriter {
    std::vector<SprayWriter> emitters{};
    std::vector<Mat4x4> planes{};

    operator ByteWriter() const;
    /// The links of the object. `data`: the name of the resource with the default data, which GetData makes.
    static ObjectHeader GetHeader(const std::string& name, const std::string& data, f32 fadeOut = 0);
    ByteWriter GetData(f32 fadeIn = 0) const;
};
