/// Tufts that grow on the ground around the camera.
#pragma once

#include "ObjectGame_Z.h"

class ProGroundMgr_G : public ObjectGame_Z {
public:
    void Update(f32 dt) override {}
    // To build: the tufts.
};
