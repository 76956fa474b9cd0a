/// The agent of a trigger volume. Movers call its functions when they come in (Entering), are inside (Inside, Staying)
/// or go out (Exiting). When a mover comes in, the agent starts the volume's animations. Game volumes override these
/// functions.
#pragma once

#include "Agent_Z.h"
#include "AnimFrame_Z.h"

class CollisionVol_Z;

class VolumeAgent_Z : public Agent_Z {
    AGENT_Z(VolumeAgent_Z, Agent_Z, &VolumeAgent_Z::VolumeAnimReset);

public:
    /// Called when a visitor comes in.
    virtual void Entering(const Agent_ZHdl& agent) { StartAnims(); }
    /// Called for a visitor that is found inside without coming in, for example when it appears there or the game
    /// becomes active.
    virtual void Inside(const Agent_ZHdl& agent) {}
    virtual void Exiting(const Agent_ZHdl& agent) {}
    /// Called in each further frame in which the visitor is inside.
    virtual void Staying(const Agent_ZHdl& agent) {}

    virtual void StartAnims();
    virtual void ResetAnims();

    // The parameters that the level gives to the volume.
    f32 GetFloatParam(s32 index) const;
    Node_ZHdl GetNodeParam(s32 index) const;
    s32 GetNbNodeAnim() const;
    AnimFrame_ZHdl GetNodeAnim(s32 index) const;

    /// Null when the node has no volume.
    CollisionVol_Z* GetVolume() const;

    virtual void VolumeAnimReset();
};

/// The volume of a part of the level that is loaded separately. It does nothing when a mover comes in: commands load
/// the part.
class SubLevelVolumeAgent_Z : public VolumeAgent_Z {
    AGENT_Z(SubLevelVolumeAgent_Z, VolumeAgent_Z);

public:
    void Entering(const Agent_ZHdl& agent) override {}
};
