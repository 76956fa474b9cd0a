/// An airlock for enemies with OPEN_SAS. When the first of them comes in, and when the last one has left, each door
/// opens and then closes again. A door that is still moving at that moment turns back: if it was opening, it closes.
///
/// The volume's animations move the doors. Each must open a door in its first half, and close it in its second half.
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
    /// If the agent is an enemy with OPEN_SAS, makes CheckSwitch find out whether the doors must move. False for any
    /// other agent.
    bool Notice(const Agent_ZHdl& agent);
    void SwitchAnim();

    bool occupied = false, wasOccupied = false; ///< in this frame, and at the last check
};
