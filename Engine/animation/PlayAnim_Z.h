/// Plays animations on the skeleton of one node, on three layers.
#pragma once

#include "Manipulator_Z.h"

class Animation_Z;
class Node_Z;
class SequenceAnim_Z;
using Animation_ZHdl = Handle_Z<Animation_Z>;

/// How an animation is played.
struct SeqAnim_Z {
    Animation_ZHdl animation; ///< null: the layer stops
    s32 endMessage = 0;       ///< sent to the agent when the animation ends or loops; 0: none
    f32 endParam = 0.0f;      ///< sent with it
    f32 blendDuration = 0.1f; ///< seconds
    f32 blendSpeed = 1.0f;
    f32 startTime = 0.0f;
    bool blend = true; ///< passes smoothly from the pose that is there
    bool once = false; ///< ends even when the animation loops
    f32 speed = 1.0f;
};

class PlayAnim_Z : public Manipulator_Z {
public:
    PlayAnim_Z() : Manipulator_Z(GroupAnimation) {}
    void Update(f32 dt) override {}
    /// False when the node has no skeleton.
    bool SetNode(const Handle_Z<Node_Z>& node) { return false; }
    void SetAnim(const SeqAnim_Z& animation, s32 layer) {}
    // To build: layers, blending and the skeleton.
};
using PlayAnim_ZHdl = Handle_Z<PlayAnim_Z>;
