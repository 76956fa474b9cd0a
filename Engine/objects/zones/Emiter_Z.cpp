#include "Emiter_Z.h"
#include "Node_Z.h"

/// Base width, height, radius, angle.
void Emiter_Z::Load(DataReader_Z& in) {
    Object_Z::Load(in);
    DataReader_Z block = in.Sub(16);
    if (block.IsFailed()) return;
    for (f32* value : {&baseWidth, &height, &radius, &angle}) *value = block.F32();
}

bool Emiter_Z::GetCollision(Node_Z* node, const Sphere_Z& around, const Vec3f&, f32, ColLineResult_Z* results, s32) {
    const Vec3f c = node->GetInverseWorldMatrix() * around.Centre;
    const f32 distance = c.HGetNorm();
    results[0].Dist = distance / radius;
    if (!(distance <= radius && Abs(c.y) <= height / 2)) return false;

    // Seen from above, the slice begins with its base, a line through the node that is `baseWidth` long. Two straight
    // sides lead from the ends of the base to the outer circle.
    const f32 half = baseWidth / 2;
    const Vec3f rim = {0, -height / 2, radius};
    const Vec3f p1 = Quat(-angle / 2, VEC3F_UP) * rim, p2 = Quat(angle / 2, VEC3F_UP) * rim;
    const bool inFirst = p1.z * (c.x + half) - (p1.x + half) * c.z >= 0;
    const bool inSecond = (p2.x - half) * c.z - p2.z * (c.x - half) >= 0;
    if (angle <= Pi) return inFirst && inSecond && (baseWidth == 0 || c.z >= 0);
    return inFirst || inSecond || (baseWidth != 0 && c.z >= 0);
}
