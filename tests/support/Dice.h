/// Random numbers, positions and rotations, the same in every run.
#pragma once

#include "Math_Z.h"
#include <random>

class Dice {
public:
    f32 Between(f32 low, f32 high) { return std::uniform_real_distribution<f32>(low, high)(random); }
    Vec3f Between(const Vec3f& low, const Vec3f& high) {
        return {Between(low.x, high.x), Between(low.y, high.y), Between(low.z, high.z)};
    }
    /// A point in the cube around the origin that reaches `reach` to each side.
    Vec3f Within(f32 reach) { return Between(VEC3F_ONE * -reach, VEC3F_ONE * reach); }
    Quat Turn() {
        Quat turn{Between(-1, 1), Between(-1, 1), Between(-1, 1), Between(-1, 1)};
        turn.Normalize();
        return turn;
    }

private:
    std::mt19937 random{1};
};
