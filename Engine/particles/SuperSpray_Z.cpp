/*
 * Drives one state for each emitter that the node shows. Methods that pair a state with its
 * emitter call Check first, which rebuilds the states when the node's particle data or number of
 * emitters has changed, so both share an index. Update advances the states, and once all are over
 * it pauses the effect and hides the node. From then on Update returns early, until Resume shows
 * the node again.
 */
#include "SuperSpray_Z.h"
#include "ParticlesAgent_Z.h"

void SuperSpray_Z::SetNode(const Node_ZHdl& newNode) {
    // Forgets the old data, so that Check rebuilds the states even if the new node shares it.
    boundData = {};
    PlayParticles_Z::SetNode(newNode);
    Check();
}

NodeParticles_Z SuperSpray_Z::Check() {
    const NodeParticles_Z shown(GetNode().Get());
    const BaseObject_ZHdl data = shown.data ? shown.data->GetHandle() : BaseObject_ZHdl();
    if (data != boundData || states.GetSize() != shown.GetNbEmitters()) {
        boundData = data;
        states.Flush();
        states.SetSize(shown.GetNbEmitters());
    }
    return shown;
}

void SuperSpray_Z::Reset() {
    PlayParticles_Z::Reset();
    const NodeParticles_Z shown = Check();
    if (!shown.object) return;
    for (ParticlesEleState_Z& state : states) state = {};
    // One emitter that doesn't start paused is enough to keep the whole effect playing.
    for (const ParticlesEle_Z& emitter : shown.object->GetEmitters())
        if (!emitter.HasFlag(EmitterFlag::StartPaused)) return;
    Pause();
    GetNode().Get()->Hide(false);
}

void SuperSpray_Z::Update(f32 dt) {
    Node_Z* node = GetNode().Get();
    if (!node || node->HasFlag(NodeFlag::Hidden)) return;
    if (auto* agent = AgentCast<ParticlesAgent_Z>(node->GetAgent().Get())) agent->DoFollow();

    const NodeParticles_Z shown = Check();
    bool over = true;
    // Without emitters the loop is skipped, `over` stays true and the node is hidden.
    for (s32 i = 0; i < states.GetSize(); ++i) {
        states[i].Update(shown.object->GetEmitters()[i], shown.data->GetEmitters()[i],
                         {node->GetWorldMatrix(), node->GetWorldScale(), shown.data->GetPlanes()}, dt);
        over = over && states[i].IsOver();
    }
    if (over) {
        Pause();
        node->Hide(false);
    }
    node->Changed(NodeFlag::ObjectChanged);
}

void SuperSpray_Z::Replay() {
    PlayParticles_Z::Replay();
    const NodeParticles_Z shown = Check();
    for (s32 i = 0; i < states.GetSize(); ++i) states[i].Restart(shown.object->GetEmitters()[i]);
}

void SuperSpray_Z::Pause() {
    PlayParticles_Z::Pause();
    for (ParticlesEleState_Z& state : states) state.Stop();
}

void SuperSpray_Z::Resume() {
    PlayParticles_Z::Resume();
    const NodeParticles_Z shown = Check();
    for (s32 i = 0; i < states.GetSize(); ++i) states[i].Resume(shown.object->GetEmitters()[i]);
}

f32 SuperSpray_Z::GetEmitRange(s32 emitter) const {
    const NodeParticles_Z shown(GetNode().Get());
    // As unsigned, -1 becomes 4294967295, so one comparison refuses negative indices too.
    return u32(emitter) < u32(shown.GetNbEmitters()) ? shown.object->GetEmitters()[emitter].duration : 0;
}

void SuperSpray_Z::SetEmitColor(const Vec3f& color, s32 emitter) {
    Check();
    if (u32(emitter) < u32(states.GetSize())) states[emitter].SetColor(color);
}
