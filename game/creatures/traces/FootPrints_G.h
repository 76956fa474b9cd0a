/// Footprints. They lie flat on the ground and fade; creatures add them.
#pragma once

#include "LevelService_G.h"
#include "Math_Z.h"
#include "StaticArray_Z.h"

/// One footprint. Fill in the first four fields, then call Calc3DParams.
struct FootPrintsPart {
    /// Lays it flat on ground with this normal, with the toes pointing in `direction`.
    void Calc3DParams(const Vec3f& normal, const Vec3f& direction);
    /// False when its time is over.
    bool Update(f32 dt);

    Vec3f Position = VEC3F_NULL;
    f32 BaseAlpha = 1; ///< its opacity while it is new
    f32 Size = 0;      ///< half the length of a side
    f32 Lifetime = 0;  ///< seconds

    Vec3f Forward = VEC3F_NULL, Side = VEC3F_NULL; ///< from its middle to its edges
    f32 Time = 0, Alpha = 1;
};

class FootPrints_G : public LevelService_G {
public:
    using Prints = StaticArray_Z<FootPrintsPart, 128>;

    /// Does nothing when there is no room, or already a fresh print at that place.
    void AddFootPrintsPart(FootPrintsPart print);
    void Update(f32 dt) override;
    void Draw(const DrawInfo_Z& info) override;
    void Minimize() override { prints.Empty(); }
    /// The oldest first.
    const Prints& GetPrints() const { return prints; }

private:
    Prints prints;
};

/// The only one in the program.
FootPrints_G& FootPrints();
