/// The pool of particle elements.
#pragma once

#include "Memory_Z.h"

class ParticlesManager_Z : public HeapObject_Z {
public:
    virtual ~ParticlesManager_Z() = default;
    void Update(f32 dt) {}
    void Minimize() {}
    // To build: the pool.
};
