/// The prints that feet leave behind.
#pragma once

#include "LevelService_G.h"
#include "Math_Z.h"

struct FootPrintsPart {
    void Calc3DParams(const Vec3f& normal, const Vec3f& direction) {}
    Vec3f Position = VEC3F_NULL;
    f32 Alpha = 0, BaseAlpha = 0, Size = 0, Lifetime = 0;
};

class FootPrints_G : public LevelService_G {
public:
    void AddFootPrintsPart(const FootPrintsPart& print) {}
    // To build: the prints.
};
