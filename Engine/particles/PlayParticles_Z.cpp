#include "PlayParticles_Z.h"
#include "Node_Z.h"
#include "Particles_Z.h"

bool PlayParticles_Z::MarkHandles() {
    if (!Manipulator_Z::MarkHandles()) return false;
    MarkLink(node);
    return true;
}

void PlayParticles_Z::Reset() {
    Resume();
    if (ParticlesData_Z* data = NodeParticles_Z(node.Get()).data) data->Reset();
}

void PlayParticles_Z::Resume() {
    playing = true;
    if (Node_Z* shown = node.Get()) shown->UnHide(false);
}
