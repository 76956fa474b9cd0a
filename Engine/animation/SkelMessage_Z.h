/// Where two skeletons touched, for the agent of the receiving one. This game's hero only hears that it has happened.
#pragma once

#include "Handle_Z.h"

class Agent_Z;
class BoneNode_Z;
class Skel_Z;

struct SkelMessage_Z {
    struct Side {
        s32 sphere = 0; ///< in the list of the skeleton's spheres
        bool strikes = false;
        u32 sphereId = 0;
        Handle_Z<Skel_Z> skeleton;
        BoneNode_Z* bone = nullptr; ///< of the skeleton; ask that first
    };
    s32 next = 0; ///< the next contact of the same two; 0: none
    Side receiver;
    Side sender;
    Name_Z senderObject;
    Handle_Z<Agent_Z> senderAgent;
};
