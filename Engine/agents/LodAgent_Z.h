/// A character: the player's, or a creature. The game derives its own from it.
#pragma once

#include "AnimatedAgent_Z.h"
#include "LodMove_Z.h"

class LodAgent_Z : public AnimatedAgent_Z {
    AGENT_Z(LodAgent_Z, AnimatedAgent_Z);

public:
    // For who is played: slot, team (-1: none), viewport (-1: not shown) and controller.
    virtual void SetPlayerId(s32 slot) {}
    virtual void SetTeamId(s32 team) {}
    virtual void SetViewportId(s32 viewport) {}
    virtual s32 GetViewportId() const { return 0; }
    virtual void SetInputId(s32 device) {}
    virtual s32 GetInputId() const { return 0; }

    void SetObjectMove(const LodMove_ZHdl& newMover) { mover = newMover; }
    const LodMove_ZHdl& GetObjectMove() const { return mover; }
    // To build: the agent makes, moves and holds still its mover; it can be thrown.

private:
    LodMove_ZHdl mover;
};
using LodAgent_ZHdl = Handle_Z<LodAgent_Z>;
