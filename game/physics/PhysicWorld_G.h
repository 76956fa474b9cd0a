/// The rigid bodies of a level.
#pragma once

#include "ObjectGame_Z.h"

class Node_Z;

class PhysicWorld_G : public ObjectGame_Z {
public:
    void Update(f32 dt) override {}
    void AddForceField(Node_Z* source, const Vec3f& position, const Vec3f& direction, f32 strength, f32 lifetime,
                       f32 radius, u32 fieldFlags) {}
    // To build: bodies and forces.
};
