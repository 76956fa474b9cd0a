/// A volume that only leaves a mark on who is in it, for others to read. Where two of a class overlap, leaving either
/// takes the mark away. So does the volume's own leaving, with a part of the level: no mover would tell it then.
#pragma once

#include "VolumeAgent_Z.h"

class ZoneVolume_G : public VolumeAgent_Z {
public:
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;
    void Entering(const Agent_ZHdl& agent) override;
    void Inside(const Agent_ZHdl& agent) override { Entering(agent); }
    void Exiting(const Agent_ZHdl& agent) override;

private:
    virtual void Mark(const Agent_ZHdl& agent, bool isInside) = 0;

    DynArray_Z<Agent_ZHdl, 4> visitors;
};
