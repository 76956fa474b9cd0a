/// An animation of one node of a level: a moving platform, a door, a flickering light.
#pragma once

#include "Node_Z.h"

class AnimFrame_Z : public ResourceObject_Z {
public:
    const Node_ZHdl& GetNode() const { return node; }
    /// Advances the clock; poses are applied when all clocks have advanced.
    void UpdateMessage(f32 dt) {}
    void Update() {}
    /// Back to the start and its pose.
    void ResetAnim() {}
    /// Below 0, `previous` stays as it is.
    void DoStart(f32 delay, f32 start, f32 previous) {}
    // To build: tracks, clock and poses.

private:
    Link_Z<Node_Z> node;
};
using AnimFrame_ZHdl = Handle_Z<AnimFrame_Z>;
