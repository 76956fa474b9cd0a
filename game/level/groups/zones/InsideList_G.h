/// The players and the things to carry that are in a volume, each once, in the order in which they came.
#pragma once

#include "Agent_Z.h"

class InsideList_G {
public:
    /// Ignores other agents.
    void Add(const Agent_ZHdl& agent);
    void Remove(const Agent_ZHdl& agent);
    /// Removes those who have left in a reset, because nobody reports that.
    void KeepVisitorsOf(const Node_ZHdl& volume);

    bool HasAnybody() const;
    bool HasPlayer() const;
    /// What frightens a swarm: a dangerous player, or a light. Of several, the one that came last. Null when there is
    /// none.
    Agent_ZHdl FindDanger() const;

private:
    bool HasKind(u32 kinds) const;

    DynArray_Z<Agent_ZHdl, 100> agents;
};

class CreaturesMove_G;
/// Whether that player crushes crawlers. False for null.
bool IsDangerous(const CreaturesMove_G* player);
