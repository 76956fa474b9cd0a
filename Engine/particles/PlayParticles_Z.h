/// What runs the particles of one node. Active, it moves them; playing, it also emits new ones.
#pragma once

#include "Manipulator_Z.h"
#include "Math_Z.h"

class Node_Z;
using Node_ZHdl = Handle_Z<Node_Z>;

class PlayParticles_Z : public Manipulator_Z {
public:
    bool MarkHandles() override;
    /// Playing, without any particle.
    void Reset() override;

    virtual void SetNode(const Node_ZHdl& newNode) { node = newNode; }
    const Node_ZHdl& GetNode() const { return node; }
    /// A curve for players that emit along one; anything else is refused.
    void SetNodeEmiter(const Node_ZHdl& curve);

    /// From the beginning; the particles that are there live on.
    virtual void Replay() { Resume(); }
    virtual void Pause() { playing = false; }
    /// Shows the node, too.
    virtual void Resume();
    bool IsPlaying() const { return playing; }

    /// The duration of an emitter; 0 for one that isn't there.
    virtual f32 GetEmitRange(s32 emitter) const { return 0; }
    /// For all that an emitter emits from now on, in place of its own colours; 255 is full. Until the next reset.
    virtual void SetEmitColor(const Vec3f& color, s32 emitter) {}

protected:
    PlayParticles_Z() : Manipulator_Z(GroupParticles) {}

private:
    Node_ZHdl node, emitterNode;
    bool playing = false;
};
using PlayParticles_ZHdl = Handle_Z<PlayParticles_Z>;
