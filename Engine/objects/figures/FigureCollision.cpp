// What skeletons, skins and objects with levels of detail answer to collision queries.
#include "Lod_Z.h"
#include "Skel_Z.h"
#include "Skin_Z.h"

// To build: the answers.
bool Skin_Z::GetCollisionLines(Node_Z*, ObjectDatas_Z*, const Segment_Z&, ColLineResult_Z&, u64, u64) { return false; }
// The caller's `results` stays exactly as it was passed in, because the answer is given without a
// write to it.
bool Skin_Z::GetCollisionSphere(Node_Z*, ObjectDatas_Z*, const Sphere_Z&, ColSphereResults&, u64, u64) { return false; }
bool Lod_Z::GetCollisionLines(Node_Z*, ObjectDatas_Z*, const Segment_Z&, ColLineResult_Z&, u64, u64) { return false; }
bool Lod_Z::GetCollisionSphere(Node_Z*, ObjectDatas_Z*, const Sphere_Z&, ColSphereResults&, u64, u64) { return false; }
bool Lod_Z::GetCollisionMovingSphere(Node_Z*, ObjectDatas_Z*, const Capsule_Z&, ColLineResult_Z&, u64, u64) {
    return false;
}
// Zero means that nothing was appended. `out` isn't emptied either, so it keeps whatever it held
// before the call.
s32 Lod_Z::GetCollisionBoxes(Node_Z*, ObjectDatas_Z*, const Sphere_Z&, DynArray_Z<BoxFlag_Z, 8>&, u64, u64) {
    return 0;
}
s32 Lod_Z::GetCollisionSpheres(Node_Z*, ObjectDatas_Z*, const Sphere_Z&, DynArray_Z<SphereFlag_Z, 8>&, u64, u64) {
    return 0;
}
// With zero hits no entry of `results` is written, so a caller must go by the returned number and
// not by `capacity`.
s32 Lod_Z::GetCollisions(Node_Z*, ObjectDatas_Z*, const Sphere_Z&, const Vec3f&, f32, ColLineResult_Z*, s32, u64, u64) {
    return 0;
}
