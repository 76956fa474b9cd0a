/// The details of a contact between two skeletons, for the agent of the one that was hit. This game's hero doesn't read
/// them: he only reacts to the message itself.
#pragma once

#include "Handle_Z.h"

class Agent_Z;
class BoneNode_Z;
class Skel_Z;

struct SkelMessage_Z {
    struct Side {
        s32 sphere = 0; ///< index in the skeleton's list of spheres
        bool strikes = false;
        u32 sphereId = 0;
        Handle_Z<Skel_Z> skeleton;
        BoneNode_Z* bone = nullptr; ///< belongs to the skeleton: first check that the skeleton still exists
    };
    s32 next = 0; ///< number of the next contact between the same two; 0: none
    Side receiver;
    Side sender;
    Name_Z senderObject;
    Handle_Z<Agent_Z> senderAgent;
};
