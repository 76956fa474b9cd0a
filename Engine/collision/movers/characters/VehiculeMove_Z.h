/// Moves something that characters ride (LodMove_Z::SetVehicule). The rider's mover handles the collisions of both, and
/// sets the vehicle's heading.
#pragma once

#include "LodMove_Z.h"

class VehiculeMove_Z : public LodMove_Z {
public:
    void Init() override;
    void Reset() override;
    void Place(const MoveStep_Z& step, f32 dt) override;
};
