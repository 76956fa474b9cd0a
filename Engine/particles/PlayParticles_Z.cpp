/*
 * Starts and resumes one node's particle effect; a derived class adds its own steps by overriding
 * the virtual methods.
 */
#include "PlayParticles_Z.h"
#include "Node_Z.h"
#include "Particles_Z.h"
#include "Spline_Z.h"

bool PlayParticles_Z::MarkHandles() {
    if (!Manipulator_Z::MarkHandles()) return false;
    MarkLink(node);
    MarkLink(emitterNode);
    return true;
}

void PlayParticles_Z::SetNodeEmiter(const Node_ZHdl& curve) {
    if (Spline_Z::Of(curve.Get())) emitterNode = curve;
}

void PlayParticles_Z::Reset() {
    // Virtual, so a derived class resumes its own state before the particles are removed.
    Resume();
    if (ParticlesData_Z* data = NodeParticles_Z(node.Get()).data) data->Reset();
}

void PlayParticles_Z::Resume() {
    playing = true;
    if (Node_Z* shown = node.Get()) shown->UnHide(false);
}
