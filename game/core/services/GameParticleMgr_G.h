/// Plays the effects of the libraries by name.
#pragma once

#include "ObjectGame_Z.h"

class Node_Z;
class Skel_Z;

class GameParticleMgr_G : public ObjectGame_Z {
public:
    void Update(f32 dt) override {}
    bool PlayParticle(const Name_Z& name, Node_Z* node, bool restart, const Vec3f* position, s32 bone, Skel_Z* skel) {
        return false;
    }
    void StopParticle(const Name_Z& name, Node_Z* node, Skel_Z* skel, s32 bone) {}
    // To build: the pools.
};
