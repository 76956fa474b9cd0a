/// A volume that tells its subclass who comes in and who leaves. Most subclasses mark the visitor, for other code to
/// read. Where two volumes of a class overlap, leaving either of them removes the mark.
/// When the volume is removed with its part of the level, it treats its visitors as leaving, because no mover would
/// report that.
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
