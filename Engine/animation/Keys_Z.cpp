/*
 * Packs the components of a quaternion into 16 bits each and unpacks them: 0.5 is stored as 1000
 * and read back as 0.5.
 */
#include "Keys_Z.h"

constexpr f32 RotationSteps = 2000.0f;

void KeyRot_Z::Load(DataReader_Z& in) {
    time = in.F32();
    for (s16* part : {&x, &y, &z, &w}) *part = in.S16();
}

void KeyRot_Z::Set(const Quat& q) {
    auto pack = [](f32 part) { return TruncToS16(part * RotationSteps + 0.5f); };
    x = pack(q.x), y = pack(q.y), z = pack(q.z), w = pack(q.w);
}

Quat KeyRot_Z::Get() const {
    constexpr f32 Step = 1.0f / RotationSteps;
    return {f32(x) * Step, f32(y) * Step, f32(z) * Step, f32(w) * Step};
}
