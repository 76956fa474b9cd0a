/// An airlock for enemies with OPEN_SAS. Each of its animations opens a door in its first half, and closes it in the
/// second. The animations start when the first such enemy comes in, and when the last one has left. An animation that
/// is still running then jumps to the time in its other half at which the door is equally far open. So a door that is
/// opening closes again.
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
    /// Has the doors checked, if the agent is an enemy that opens them. False for any other agent.
    bool Notice(const Agent_ZHdl& agent);
    void SwitchAnim();

    bool occupied = false, wasOccupied = false; ///< in this frame, and at the last check
};
