/// A big ball that the hero walks on, and its mover.
#pragma once

#include "InstanceList.h"
#include "LodMove_Z.h"
#include "MovingAgent_Z.h"

class CreaturesMove_G;

class IT_BallWalkMove_G : public LodMove_Z {
public:
    void SetCreature(CreaturesMove_G* rider) {}
    void UnSetCreature() {}
    void SetTurbo() {}
    Vec3f GetCentre() const { return GetPos() + VEC3F_UP * (radius / 2); }
    /// Where its rider stands: he leans into the way that a fast ball is driven.
    Vec3f GetTopPoint() const {
        Vec3f out = VEC3F_UP * (radius / 2) + smoothedAcceleration * (0.01f * Clamp(3 * rollingSpeed, 0.0f, 1.0f));
        if (out.GetNorm() > radius / 2) out *= radius / 2 / out.GetNorm();
        return GetCentre() + out;
    }

    Node_ZHdl riderNode;
    f32 radius = 0.265f;
    f32 rollingSpeed = 0; ///< level
    Vec3f smoothedAcceleration = VEC3F_NULL;
    // To build: how it rolls and takes its rider.
};

class IT_BallWalk_G : public MovingAgent_Z {
    AGENT_Z(IT_BallWalk_G, MovingAgent_Z);

public:
    static inline constinit InstanceList<IT_BallWalk_G> instances;

    bool CanLand(const Vec3f& position, const Node_ZHdl& node) { return false; }
    // To build: the ball. The list has none yet.
};
