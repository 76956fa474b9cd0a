/// One running emitter: its clock, and how its particles are born, move and bounce.
#pragma once

#include "Particles_Z.h"
#include <optional>

struct _ParticleElement_Z;

class ParticlesEleState_Z {
public:
    /// The emitter's place in the world, and the planes that its particles bounce off.
    struct Place {
        const Mat4x4& matrix;
        f32 scale;
        const ParticlePlanes& planes;
    };

    /// Sets the emitter's time back to 0. Its particles live on.
    void Restart(const ParticlesEle_Z& emitter);
    void Resume(const ParticlesEle_Z& emitter);
    void Stop() { stopped = true; }
    /// Sets the colour at birth of all particles from now on, in place of the emitter's own. Its components go up to
    /// 255.
    void SetColor(const Vec3f& newColor) { color = newColor; }
    void Update(const ParticlesEle_Z& emitter, ParticlesDataEle_Z& live, const Place& place, f32 dt);

    /// Whether the last particle has died and no more will be born.
    bool IsOver() const { return stopped && nbLive == 0; }

private:
    void DoEmit(const ParticlesEle_Z& emitter, ParticlesDataEle_Z& live, const Place& place, f32 dt);
    void Move(const ParticlesEle_Z& emitter, ParticlesDataEle_Z& live, const Place& place, f32 dt);

    f32 owed = 0; ///< particles that are due to be born; a fraction is kept for the next step
    f32 time = 0;
    bool stopped = false;
    s32 nbLive = 0;
    std::optional<Vec3f> color;
};
