/// The base of everything that acts in the game: takes messages and has behaviours.
#pragma once

#include "BaseObject_Z.h"

class ABC_Agent : public BaseObject_Z {
public:
    /// Takes a message at once.
    virtual void Receive(s32 message, const BaseObject_ZHdl& sender, f32 param) {}
    // To build: messages and behaviours.
};
using ABC_AgentHdl = Handle_Z<ABC_Agent>;
