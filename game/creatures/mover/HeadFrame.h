/// How far and how fast a head turns towards what it looks at.
#pragma once

#include "BoneNode_Z.h"
#include "Node_Z.h"
#include "Smooth_Z.h"
#include "Steering.h"

/// The rotation of a head's parent bone and the direction of the head, both in the world.
struct HeadFrame {
    static constexpr f32 MaxHeadTurn = 0.75f;

    HeadFrame(const Node_Z& node, const BoneNode_Z& head)
        : parent(node.GetWorldRotation() * (head.GetParent() ? head.GetParent()->GetWorldRotation() : QUAT_NULL)),
          ahead(node.GetWorldRotation() * head.GetWorldRotation() * VEC3F_FRONT) {}

    /// Turns `lookDir` towards a direction, as far and as fast as a neck can turn.
    void Follow(Vec3f& lookDir, Vec3f direction, bool reset, f32 dt) const {
        constexpr f32 TurnRate = 15, Smoothing = 1.5f;
        if (!direction.CNormalize()) direction = ahead;
        if (reset) {
            lookDir = ahead;
            return;
        }
        const Vec3f turned = TurnTowards(lookDir, WithinReach(direction), TurnRate * dt);
        lookDir = FastSmooth(lookDir, turned, Smoothing, dt);
        lookDir = lookDir.CNormalize() ? TurnTowards(ahead, lookDir, MaxHeadTurn) : ahead;
    }
    Vec3f WithinReach(const Vec3f& direction) const {
        return TurnTowards(parent * VEC3F_FRONT, direction, MaxHeadTurn);
    }
    Vec3f InParent(const Vec3f& direction) const { return parent.Conjugate() * direction; }

    Quat parent;
    Vec3f ahead; ///< where the head points before it is turned
};
