/// An airlock: it is open while enemies with OPEN_SAS are in it. Each of its animations opens a door and then closes it
/// again. To turn back a moving door, its animation jumps to the other time at which the door is equally far open.
#pragma once

#include "VolumeAgent_Z.h"

class SASVolumeAgent_G : public VolumeAgent_Z {
    AGENT_Z(SASVolumeAgent_G, VolumeAgent_Z, &SASVolumeAgent_G::CheckSwitch);

public:
    void Reset() override;
    void Entering(const Agent_ZHdl& agent) override { Notice(agent); }
    void Inside(const Agent_ZHdl& agent) override { Notice(agent); }
    void Exiting(const Agent_ZHdl& agent) override { Notice(agent); }
    void Staying(const Agent_ZHdl& agent) override;

    virtual void CheckSwitch();

private:
    /// Asks for a check of the doors. False when the agent isn't an enemy that opens them.
    bool Notice(const Agent_ZHdl& agent);
    void SwitchAnim();

    bool occupied = false, wasOccupied = false; ///< in this frame, and at the last check
};
