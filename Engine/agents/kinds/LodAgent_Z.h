/// The agent of a character, such as the hero or a creature. In the game, the agents of some other things, such as
/// items to collect, are derived from it, too. By default, the agent stays active while it is drawn, at any distance.
#pragma once

#include "LodMove_Z.h"
#include "Throwable_Z.h"

class LodAgent_Z : public Throwable_Z {
    AGENT_Z(LodAgent_Z, Throwable_Z);

public:
    LodAgent_Z() {
        DisableFlag(AgentFlag::ThrownMover);
        EnableFlag(AgentFlag::CharacterMover);
        maxActiveDistance = minActiveDistance = -1;
    }
    void Init() override {
        Throwable_Z::Init();
        if (HasFlag(AgentFlag::CharacterMover))
            NewObjectMove(HasFlag(AgentFlag::VehicleMover) ? "VehiculeMove_Z" : "LodMove_Z");
    }

    /// Null when the agent has no mover, or one of another kind.
    LodMove_ZHdl GetLodMove() const {
        const ObjectMove_Z* moving = GetObjectMove().Get();
        return moving && moving->HasFlag(MoverFlag::Character) ? LodMove_ZHdl(moving->GetHandle()) : LodMove_ZHdl();
    }

    // For a character that somebody plays: slot, team (-1: none), viewport (-1: not shown) and controller.
    virtual void SetPlayerId(s32 slot) {}
    virtual void SetTeamId(s32 team) {}
    virtual void SetViewportId(s32 viewport) {}
    virtual s32 GetViewportId() const { return 0; }
    virtual void SetInputId(s32 device) {}
};
using LodAgent_ZHdl = Handle_Z<LodAgent_Z>;
