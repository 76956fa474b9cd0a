/// The players and the things to carry that are in a volume, each once, in the order in which they came.
#pragma once

#include "Agent_Z.h"

class InsideList_G {
public:
    /// Anybody else is left out.
    void Add(const Agent_ZHdl& agent);
    void Remove(const Agent_ZHdl& agent);
    /// After a reset, which nobody leaves.
    void KeepVisitorsOf(const Node_ZHdl& volume);

    bool HasAnybody() const;
    bool HasPlayer() const;
    /// The last to come of those that frighten a swarm: a dangerous player, or a light. Null when there is none.
    Agent_ZHdl FindDanger() const;

private:
    bool HasKind(u32 kinds) const;

    DynArray_Z<Agent_ZHdl, 100> agents;
};

class CreaturesMove_G;
/// Whether that player crushes what crawls. Null is harmless.
bool IsDangerous(const CreaturesMove_G* player);
