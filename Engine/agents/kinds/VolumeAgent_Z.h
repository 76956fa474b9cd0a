/// The agent of a trigger volume. Whatever moves tells it who comes in, is inside and goes out; it answers by starting
/// the animations of the volume. Game volumes override the four notices.
#pragma once

#include "Agent_Z.h"
#include "AnimFrame_Z.h"

class CollisionVol_Z;

class VolumeAgent_Z : public Agent_Z {
    AGENT_Z(VolumeAgent_Z, Agent_Z, &VolumeAgent_Z::VolumeAnimReset);

public:
    /// It was outside in the last frame.
    virtual void Entering(const Agent_ZHdl& agent) { StartAnims(); }
    virtual void Inside(const Agent_ZHdl& agent) {}
    virtual void Exiting(const Agent_ZHdl& agent) {}
    virtual void Staying(const Agent_ZHdl& agent) {}

    virtual void StartAnims();
    virtual void ResetAnims();

    // What the level gives the volume to act on.
    f32 GetFloatParam(s32 index) const;
    Node_ZHdl GetNodeParam(s32 index) const;
    s32 GetNbNodeAnim() const;
    AnimFrame_ZHdl GetNodeAnim(s32 index) const;

    /// Null without a node, or when the node shows something else.
    CollisionVol_Z* GetVolume() const;

    virtual void VolumeAnimReset();
};

/// Marks the place of a streamed part of the level; the level's scripts load it.
class SubLevelVolumeAgent_Z : public VolumeAgent_Z {
    AGENT_Z(SubLevelVolumeAgent_Z, VolumeAgent_Z);

public:
    void Entering(const Agent_ZHdl& agent) override {}
};
