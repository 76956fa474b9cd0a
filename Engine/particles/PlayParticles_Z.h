/// Runs the particle effect of one node. While it is active, it moves the particles. While it is also playing, it emits
/// new ones.
#pragma once

#include "Manipulator_Z.h"
#include "Math_Z.h"

class Node_Z;
using Node_ZHdl = Handle_Z<Node_Z>;

class PlayParticles_Z : public Manipulator_Z {
public:
    bool MarkHandles() override;
    /// Removes all particles and starts to play, unless the effect starts paused (EmitterFlag::StartPaused).
    void Reset() override;

    virtual void SetNode(const Node_ZHdl& newNode) { node = newNode; }
    const Node_ZHdl& GetNode() const { return node; }
    /// Stores a curve, which nothing uses yet. A node that isn't a curve is ignored.
    void SetNodeEmiter(const Node_ZHdl& curve);

    /// Plays from the beginning. Existing particles live on.
    virtual void Replay() { Resume(); }
    virtual void Pause() { playing = false; }
    /// Continues to play, and shows the node.
    virtual void Resume();
    bool IsPlaying() const { return playing; }

    /// The duration of an emitter, in seconds; 0 when there is no such emitter.
    virtual f32 GetEmitRange(s32 emitter) const { return 0; }
    /// Sets the colour at birth of all particles that the emitter emits until the next reset. The components of `color`
    /// go up to 255.
    virtual void SetEmitColor(const Vec3f& color, s32 emitter) {}

protected:
    PlayParticles_Z() : Manipulator_Z(GroupParticles) {}

private:
    Node_ZHdl node, emitterNode;
    bool playing = false;
};
using PlayParticles_ZHdl = Handle_Z<PlayParticles_Z>;
