/// A fish. It isn't a rigid body: it only plays its animation. The list of all fish is meant for a fishing game, which
/// this game doesn't have.
#pragma once

#include "InstanceList.h"
#include "MovingAgent_Z.h"

class IT_FishMove_G : public ObjectMove_Z {
public:
    IT_FishMove_G() { EnableFlag(MoverFlag::Volumes); }
};

class IT_FISH_G : public MovingAgent_Z {
    AGENT_Z(IT_FISH_G, MovingAgent_Z);

public:
    static inline constinit InstanceList<IT_FISH_G> instances;
    static s32 GetAgentCount() { return instances.GetSize(); }
    static IT_FISH_G* GetIndAgent(s32 index) { return instances[index]; }

    ~IT_FISH_G() override { instances.Remove(this); }
    void Init() override {
        Agent_Z::Init();
        NewObjectMove("IT_FishMove_G");
    }
    void RegisterWithGame(const Game_ZHdl& newGame) override {
        MovingAgent_Z::RegisterWithGame(newGame);
        instances.Add(this);
    }
};
