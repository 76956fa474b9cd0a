/// An airlock: open while enemies with OPEN_SAS are in it. Its animations open and then close, so that one that is
/// under way can be turned round by mirroring its time.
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
    /// False for who doesn't open it.
    bool Notice(const Agent_ZHdl& agent);
    void SwitchAnim();

    bool occupied = false, wasOccupied = false; ///< in this frame, and at the last check
};
