/// The place that a guard or an enemy watches. It knows whether the hero is in it, and which thing a player last
/// carried there. Its node is the first child of the guard's node or, for an enemy, of the node where it appears.
#pragma once

#include "Flags_G.h"
#include "VolumeAgent_Z.h"

class IT_Carrying;

class DetectVolumeAgent_G : public VolumeAgent_Z {
    AGENT_Z(DetectVolumeAgent_G, VolumeAgent_Z);

public:
    /// The volume below the node of a guard, or below the node where an enemy appears; null when there is none.
    static DetectVolumeAgent_G* Of(const Node_Z* watcher);

    DetectVolumeAgent_G() { EnableKind(AgentKind::DetectVolume); }
    void Reset() override;
    void Entering(const Agent_ZHdl& agent) override { Inside(agent); }
    void Inside(const Agent_ZHdl& agent) override;
    void Exiting(const Agent_ZHdl& agent) override;

    bool IsPlayerInside() const { return playerInside; }
    /// The thing that a player last carried there; null when there is none, or it has left the volume.
    IT_Carrying* GetLastCarryingObject() const;
    /// Finds the position of that thing. False when there is none, and while somebody other than a player is carrying
    /// it.
    bool GetLastCarryingObjectPos(Vec3f& position) const;

private:
    bool playerInside = false;
    Agent_ZHdl lastCarried;
};
