/// A volume that only leaves a mark on who is in it, for others to read. Where two of a class overlap, leaving either
/// takes the mark away.
#pragma once

#include "VolumeAgent_Z.h"

class ZoneVolume_G : public VolumeAgent_Z {
public:
    void Entering(const Agent_ZHdl& agent) override { Mark(agent, true); }
    void Inside(const Agent_ZHdl& agent) override { Mark(agent, true); }
    void Exiting(const Agent_ZHdl& agent) override { Mark(agent, false); }

private:
    virtual void Mark(const Agent_ZHdl& agent, bool isInside) = 0;
};
