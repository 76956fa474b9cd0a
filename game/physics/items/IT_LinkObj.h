/// Things that are meant to hang from a point link (PhysicObj_G::Links). The air slows them down strongly, and they
/// don't fall asleep when they are at rest.
#pragma once

#include "IT_DYNBASE_G.h"
#include "PhysicObj_G.h"

class IT_LinkObj : public IT_DYNBASE_G {
    AGENT_Z(IT_LinkObj, IT_DYNBASE_G);

public:
    void Init() override;
};

/// A fishing hook. This game has no fishing.
class IT_LinkHamecon : public IT_DYNBASE_G {
    AGENT_Z(IT_LinkHamecon, IT_DYNBASE_G);

public:
    static inline constinit InstanceList<IT_LinkHamecon> instances; ///< only tests read it

    ~IT_LinkHamecon() override { instances.Remove(this); }
    void Init() override;
    void RegisterWithGame(const Game_ZHdl& newGame) override;
};

class IT_LinkObjMove : public PhysicObj_G {
public:
    void Init() override;
    /// Hides the body. SetMyPosAndRot shows it.
    void Reset() override;
    void GetForces() override;
    virtual void Start() {}

private:
    void SetLinkDefaults();
};

class IT_LinkHameconMove : public IT_LinkObjMove {};
