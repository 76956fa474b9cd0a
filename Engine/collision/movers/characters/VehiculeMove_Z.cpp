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

void VehiculeMove_Z::Update(const Vec3f& previous, const Vec3f& wanted, const Vec3f& faced, f32 dt, s32 index) {
    if (!PlaceIfDriven(previous, wanted, faced, dt, index)) SetPos(wanted, index);
}
