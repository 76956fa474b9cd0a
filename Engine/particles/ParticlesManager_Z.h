/// The one pool that all live particles come from: `gData.ParticlesMgr`.
#pragma once

#include "DataManager_Z.h"
#include "Math_Z.h"

struct _ParticleElement_Z {
    // ---- What is drawn
    Vec3f drawnPosition; ///< in the world, with the wobble
    Vec3f color;
    f32 alpha;
    f32 width, height;
    f32 angle;

    // ---- How it moves; in the node's space with EmitterFlag::LocalSpace, otherwise in the world
    Vec3f position;
    Vec3f velocity;
    f32 fallSpeed; ///< units a second downwards, on top of the velocity
    f32 age;       ///< seconds
    bool bounced;

    // ---- Its values at birth; the curves over its life scale some of them
    f32 life, inverseLife;
    Vec3f baseColor;
    f32 baseWidth, baseHeight;
    f32 spin; ///< radians a second
    f32 gravity;
    Vec3f wobbleAxis;
    f32 wobbleAmplitude;
    f32 wobbleFrequency; ///< radians a second
};

class ParticlesManager_Z : public DataManager_Z<_ParticleElement_Z> {
public:
    ParticlesManager_Z() : DataManager_Z("ParticlesManager_Z") {}
};
