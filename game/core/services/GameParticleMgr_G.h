/// Plays the effects of the libraries by name.
#pragma once

#include "Math_Z.h"
#include "Message_Z.h"
#include "ObjectGame_Z.h"

class ParticlesAgent_Z;
class Node_Z;
class Skel_Z;

class GameParticleMgr_G : public ObjectGame_Z {
public:
    void Update(f32 dt) override {}
    bool PlayParticle(const Name_Z& name, Node_Z* node, bool restart, const Vec3f* position, s32 bone, Skel_Z* skel) {
        return false;
    }
    void StopParticle(const Name_Z& name, Node_Z* node, Skel_Z* skel, s32 bone) {}
    bool PlayParticleOriented(const Name_Z& name, Node_Z* node, bool restart, const Vec3f* position,
                              const Quat* rotation) {
        return false;
    }
    Handle_Z<ParticlesAgent_Z> GetParticlesAgent(const RegMessage_Z& request) { return {}; }
    void FreeParticlesAgent(const RegMessage_Z& request) {}
    void FreeParticlesFrom(const RegMessage_Z& request) {}
    void KillParticle(const Name_Z& name, Node_Z* node, Skel_Z* skel, s32 bone) {}
    void KillParticleOnNode(Node_Z* node) {}
    // To build: the pools.
};
