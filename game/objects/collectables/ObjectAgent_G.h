/// The base of things that are taken by touching them.
#pragma once

#include "BaseAgent_G.h"

class Player_G;

class ObjectAgent_G : public BaseAgent_G {
    AGENT_Z(ObjectAgent_G, BaseAgent_G);

public:
    ObjectAgent_G() { DisableFlag(AgentFlag::CharacterMover); }
    /// Its mover is an IT_COLLECTMove_G.
    void Init() override;
    /// Called when a player touches an IT_COLLECT_G.
    virtual void Collected(Player_G& player);
};
