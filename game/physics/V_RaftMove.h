/// The body of a raft: it floats, and a player paddles it.
#pragma once

#include "IT_DYNBASE_G.h"
#include "PhysicObj_G.h"

class V_RaftMove : public PhysicObj_G {
public:
    /// Null when the agent is no raft.
    static V_RaftMove* Of(Agent_Z* agent) {
        const IT_DYNBASE_G* item = AgentCast<IT_DYNBASE_G>(agent);
        PhysicObj_G* body = item ? item->GetBody() : nullptr;
        return body && body->BodyKind == BodyKind_G::Raft ? static_cast<V_RaftMove*>(body) : nullptr;
    }

    // Volumes set these.
    bool Immobile = false; ///< without a pilot it is held at the point
    bool Whirlpool = false;
    Vec3f ImmobilePoint = VEC3F_NULL, WhirlCentre = VEC3F_NULL;
    // To build: the raft.
};
