/// A thing that enemies and the hero throw; its body is a ThrownMove_G. It sleeps until the pool of items gives it out.
#pragma once

#include "IT_DYNBASE_G.h"

class IT_Stone_G : public IT_DYNBASE_G {
    AGENT_Z(IT_Stone_G, IT_DYNBASE_G);

public:
    void Init() override;
    void RegisterWithGame(const Game_ZHdl& newGame) override;
    void Reset() override;
    // These two don't call the base class's functions, which would also change IT_DYNBASE_G::instances, reset the body
    // and call its hooks.
    void Sleep() override;
    void WakeUp() override;

    /// Called in each frame of its flight. A very fast stone draws two trails.
    virtual void ManageParticles(f32 speed);
    virtual void StopParticles();

private:
    bool asleep = true;
};
