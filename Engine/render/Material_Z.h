/// How a surface is drawn and what may touch it: colours, textures, render flags and collision flags.
#pragma once

#include "Flags_Z.h"
#include "ResourceObject_Z.h"

class Bitmap_Z;
using Bitmap_ZHdl = Handle_Z<Bitmap_Z>;

class Material_Z : public ResourceObject_Z {
public:
    static constexpr s32 NbBitmaps = 4;

    const Vec3f& GetDiffuse() const { return Diffuse; }
    f32 GetOpacity() const { return Opacity; }
    const Vec3f& GetEmissive() const { return Emissive; }
    /// (u', v') = (u, v, 1) * rows 0 to 2.
    const Vec3f (&GetTMatrix() const)[3] { return TMatrix; }
    u32 GetRdrFlag() const { return RdrFlag; }
    const Bitmap_ZHdl& GetBitmap(s32 index) const { return bitmaps[index]; }
    // To build: loading, setters, clones and material users.

protected:
    Vec3f Diffuse = VEC3F_HALF;
    f32 Opacity = 1;
    Vec3f Emissive = VEC3F_HALF;
    Vec3f TMatrix[3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
    u32 RdrFlag = 0x00800000;            ///< RenderFlag
    Link_Z<Bitmap_Z> bitmaps[NbBitmaps]; ///< 0: the texture that is drawn
};
using Material_ZHdl = Handle_Z<Material_Z>;
