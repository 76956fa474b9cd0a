/// Nib in the level DRAIN, with its rafts.
#pragma once

#include "Bodies.h"
#include "NibPlay.h"
#include "Steering.h"
#include "Strip.h"
#include "V_RaftMove.h"

inline V_RaftMove& RaftOn(const char* node) { return *V_RaftMove::Of(FindNode(node)->GetAgent().Get()); }

struct Afloat : NibPlay {
    Afloat() : NibPlay("DRAIN") {}

    /// Moves the raft there, and puts Nib on it, at rest.
    V_RaftMove& Aboard(const char* node, const Vec3f& place, const Vec3f& front = VEC3F_FRONT) {
        V_RaftMove& raft = RaftOn(node);
        raft.SetMyPosAndRot({place.x, raft.GetPos().y, place.z}, YawRotation(YawBetween(VEC3F_FRONT, front)));
        raft.Immobile = false;
        nib.PutAt(raft.GetPos(), front);
        Mover()->ForcePlayerOnNearestRaft(false);
        EXPECT_TRUE(raft.IsControlledByPlayer(Mover()));
        play.Seconds(0.4f);
        nib.Forget();
        return raft;
    }

    bool HoldsSpoon() const { return !nib.Agent().IsLinkedObjectHidden(RaftSpoon); }
};
