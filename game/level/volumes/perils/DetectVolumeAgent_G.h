/// The place that a guard or an enemy watches: it knows whether the hero is in it, and what a player has last carried
/// in. It is the first son of its watcher.
#pragma once

#include "Flags_G.h"
#include "VolumeAgent_Z.h"

class IT_Carrying;

class DetectVolumeAgent_G : public VolumeAgent_Z {
    AGENT_Z(DetectVolumeAgent_G, VolumeAgent_Z);

public:
    /// Null when that node has none, or is null itself.
    static DetectVolumeAgent_G* Of(const Node_Z* watcher);

    DetectVolumeAgent_G() { EnableKind(AgentKind::DetectVolume); }
    void Reset() override;
    void Entering(const Agent_ZHdl& agent) override { Inside(agent); }
    void Inside(const Agent_ZHdl& agent) override;
    void Exiting(const Agent_ZHdl& agent) override;

    bool IsPlayerInside() const { return playerInside; }
    /// Null when there is none.
    IT_Carrying* GetLastCarryingObject() const;
    /// False, too, while somebody other than a player carries it.
    bool GetLastCarryingObjectPos(Vec3f& position) const;

private:
    bool playerInside = false;
    Agent_ZHdl lastCarried;
};
