/// The agent of a node that emits particles.
#pragma once

#include "Agent_Z.h"

class ParticlesAgent_Z : public Agent_Z {
    AGENT_Z(ParticlesAgent_Z, Agent_Z);

public:
    void Pause() {}
    void Resume() {}
    void SetPosAndRot(const Vec3f& position, const Quat& rotation) {
        Node_Z* node = GetNode().Get();
        if (!node) return;
        node->SetFromWorldTransRot(position, rotation);
        node->Update();
    }
    // To build: the player of particles; following a node or a bone.
};
using ParticlesAgent_ZHdl = Handle_Z<ParticlesAgent_Z>;
