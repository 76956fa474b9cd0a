/// One running emitter: its clock, and how its particles are born, move and bounce.
#pragma once

#include "Particles_Z.h"
#include <optional>

struct _ParticleElement_Z;

class ParticlesEleState_Z {
public:
    /// Where the emitter stands.
    struct Place {
        const Mat4x4& matrix;
        f32 scale;
        const ParticlePlanes& planes;
    };

    /// Back to time 0.
    void Restart(const ParticlesEle_Z& emitter);
    void Resume(const ParticlesEle_Z& emitter);
    void Stop() { stopped = true; }
    /// In place of the emitter's own; 255 is full.
    void SetColor(const Vec3f& newColor) { color = newColor; }
    void Update(const ParticlesEle_Z& emitter, ParticlesDataEle_Z& live, const Place& place, f32 dt);

    /// Nothing is left and nothing will come.
    bool IsOver() const { return stopped && nbLive == 0; }

private:
    void DoEmit(const ParticlesEle_Z& emitter, ParticlesDataEle_Z& live, const Place& place, f32 dt);
    void Move(const ParticlesEle_Z& emitter, ParticlesDataEle_Z& live, const Place& place, f32 dt);

    f32 owed = 0; ///< particles that are due
    f32 time = 0;
    bool stopped = false;
    s32 nbLive = 0;
    std::optional<Vec3f> color;
};
