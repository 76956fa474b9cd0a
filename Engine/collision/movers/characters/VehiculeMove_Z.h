/// Moves something that characters ride (LodMove_Z::SetVehicule). Its rider collides for both and gives it its heading.
#pragma once

#include "LodMove_Z.h"

class VehiculeMove_Z : public LodMove_Z {
public:
    using LodMove_Z::Update;
    void Init() override;
    void Reset() override;
    void Update(const MoveStep_Z& step, f32 dt) override;
};
