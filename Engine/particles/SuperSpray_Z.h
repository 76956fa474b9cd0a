/// Runs all emitters of a node. When all have ended and their last particle has died, it pauses and hides the node.
#pragma once

#include "ParticlesEleState_Z.h"
#include "PlayParticles_Z.h"

class SuperSpray_Z : public PlayParticles_Z {
public:
    void SetNode(const Node_ZHdl& newNode) override;
    void Reset() override;
    void Update(f32 dt) override;

    void Replay() override;
    void Pause() override;
    void Resume() override;

    f32 GetEmitRange(s32 emitter) const override;
    void SetEmitColor(const Vec3f& color, s32 emitter) override;

private:
    /// Answers what the node shows now. If that has changed, the states of the emitters are reset.
    NodeParticles_Z Check();

    BaseObject_ZHdl boundData;
    DynArray_Z<ParticlesEleState_Z, 1> states; ///< one for each emitter
};
