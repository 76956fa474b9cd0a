/// Lends out things of the libraries.
#pragma once

#include "ObjectGame_Z.h"

class ItemMgr_G : public ObjectGame_Z {
public:
    void Update(f32 dt) override {}
    // To build: the pools.
};
