/// Moves something that characters ride (LodMove_Z::SetVehicule). Its rider collides for both and gives it its heading.
#pragma once

#include "LodMove_Z.h"

class VehiculeMove_Z : public LodMove_Z {
public:
    using LodMove_Z::Update;
    void Init() override;
    void Reset() override;
    void Update(const Vec3f& previous, const Vec3f& wanted, const Vec3f& faced, f32 dt, s32 index = 0) override;
};
