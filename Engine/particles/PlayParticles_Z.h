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
    /// Taken only when the node shows a spline.
    virtual void SetNodeEmiter(const Node_ZHdl& spline);
    const Node_ZHdl& GetNode() const { return node; }

    /// From the beginning; the particles that are there live on.
    virtual void Replay() { Resume(); }
    virtual void Pause() { playing = false; }
    /// Shows the node, too.
    virtual void Resume();
    bool IsPlaying() const { return playing; }

    // By emitter; one that isn't there answers 0.
    virtual f32 GetEmitRange(s32 emitter) const { return 0; } ///< its duration
    virtual f32 GetEmitTime(s32 emitter) const { return 0; }
    /// In place of the emitter's own, until the next reset. Counts to 255.
    virtual void SetEmitColor(const Vec3f& color, s32 emitter) {}

protected:
    PlayParticles_Z() : Manipulator_Z(GroupParticles) {}

private:
    Node_ZHdl node;
    Node_ZHdl emitterNode;
    bool playing = false;
};
using PlayParticles_ZHdl = Handle_Z<PlayParticles_Z>;
