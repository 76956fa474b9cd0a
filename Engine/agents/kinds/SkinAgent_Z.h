/// A standing figure that plays the animation ActAnim once when it gets msg_act.
#pragma once

#include "AnimatedAgent_Z.h"

class SkinAgent_Z : public AnimatedAgent_Z {
    AGENT_Z(SkinAgent_Z, AnimatedAgent_Z, &SkinAgent_Z::Act);

public:
    static constexpr s32 ActAnim = 5;

    SkinAgent_Z() {
        EnableFlag(AgentFlag::IsSkinAgent);
        DisableFlag(AgentFlag::Sequences);
    }
    virtual void Act();
};
