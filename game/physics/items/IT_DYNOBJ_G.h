/// A thing that only obeys the physics: it falls, tumbles, floats, and is thrown by blasts.
#pragma once

#include "IT_DYNBASE_G.h"
#include "PhysicObj_G.h"

class IT_DYNOBJ_G : public IT_DYNBASE_G {
    AGENT_Z(IT_DYNOBJ_G, IT_DYNBASE_G);

public:
    void Init() override;
};

class IT_DYNOBJMove_G : public PhysicObj_G {
public:
    void Init() override;
    void Reset() override;
    void GetForces() override;
};
