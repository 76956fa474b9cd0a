/*
 * Gives the thing a body that assumes its mass again after each reset and is moved by weight, air,
 * water and force fields.
 */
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
    AddWeight();
    AirFriction(0.5f, 0.05f);
    Damping();
    AddWaterForces();
    // The limit is a force, so it grows with the mass: a body of mass 2 is pushed with at most
    // 300.
    ComputeForceFieldsMax(MaxFieldAcceleration * Mass);
}
