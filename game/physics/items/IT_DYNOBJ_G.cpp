#include "IT_DYNOBJ_G.h"

void IT_DYNOBJ_G::Init() {
    IT_DYNBASE_G::Init();
    NewObjectMove("IT_DYNOBJMove_G");
}

void IT_DYNOBJMove_G::Init() {
    PhysicObj_G::Init();
    AssumeMass();
}

void IT_DYNOBJMove_G::Reset() {
    PhysicObj_G::Reset();
    AssumeMass();
}

void IT_DYNOBJMove_G::GetForces() {
    constexpr f32 MaxFieldAcceleration = 150;
    constexpr f32 SlopeOfWater = 1; ///< by so much, water that is asked for exactly may stand higher
    AddWeight();
    AirFriction(0.5f, 0.05f);
    Damping();
    if (ReachesWater(HRDepth ? SlopeOfWater : 0)) ComputeWaterArchimede();
    ComputeForceFieldsMax(MaxFieldAcceleration * Mass);
}
