/// The players and the carryable things that are in a volume, each listed once, in the order in which they came.
#pragma once

#include "Agent_Z.h"

class InsideList_G {
public:
    /// Adds a player or a carryable thing. Ignores other agents.
    void Add(const Agent_ZHdl& agent);
    void Remove(const Agent_ZHdl& agent);
    /// Removes the visitors that a reset has moved out of the volume, because nothing reports that.
    void KeepVisitorsOf(const Node_ZHdl& volume);

    bool HasAnybody() const;
    bool HasPlayer() const;
    /// The last visitor that frightens a swarm: a dangerous player, or a light. Null when there is none.
    Agent_ZHdl FindDanger() const;

private:
    bool HasKind(u32 kinds) const;

    DynArray_Z<Agent_ZHdl, 100> agents;
};

class CreaturesMove_G;
/// Whether the player crushes crawlers. False for null.
bool IsDangerous(const CreaturesMove_G* player);
