/*
 * Keeps the LeftToRider flags off after Init and Reset, and sets the position only when
 * PlaceIfDriven answers false.
 */
#include "VehiculeMove_Z.h"

constexpr u64 LeftToRider = MoverFlag::HitsWorld | MoverFlag::Volumes;

void VehiculeMove_Z::Init() {
    LodMove_Z::Init();
    DisableFlag(LeftToRider);
}

void VehiculeMove_Z::Reset() {
    LodMove_Z::Reset();
    DisableFlag(LeftToRider);
}

void VehiculeMove_Z::Place(const MoveStep_Z& step, f32 dt) {
    if (!PlaceIfDriven(step, dt)) SetPos(step.wanted);
}
