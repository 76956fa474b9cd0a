/// How a surface is drawn and what may touch it: colours, textures, render flags and collision flags.
///
/// The bits RenderFlag::Blend and AlphaTest are computed from the opacity, the other flags and the first picture. The
/// functions that set one of these also update the bits. Code that writes the fields directly must call Changed
/// afterwards.
#pragma once

#include "Bitmap_Z.h"
#include "Flags_Z.h"

class Material_Z;
using Material_ZHdl = Handle_Z<Material_Z>;

/// What some codes (MaterialCode) add to a material, such as waves on water. The material owns it.
class MaterialUser_Z : public HeapObject_Z {
public:
    virtual ~MaterialUser_Z() = default;
    virtual void Release() {}
    /// Called after each step of the material's animation.
    virtual void Update(Material_Z* material) = 0;
};

class Material_Z : public ResourceObject_Z {
public:
    static constexpr s32 NbBitmaps = 4;

    ~Material_Z() override { Material_Z::Clean(); }
    void Load(DataReader_Z& in) override;
    void EndLoad() override;
    void Clean() override;
    bool MarkHandles() override;
    /// A copy that can be animated on its own; null when the heap is full.
    virtual Material_ZHdl Clone();
    /// Builds the texture matrix from rotation, scale and offset.
    virtual void UpdateTMatrix();
    /// Computes again how the material is blended, and makes the MaterialUser_Z that its code needs.
    virtual void Changed();

    const Vec3f& GetDiffuse() const { return Diffuse; }
    f32 GetOpacity() const { return Opacity; }
    const Vec3f& GetEmissive() const { return Emissive; }
    /// The texture matrix: (u', v') = (u, v, 1) * rows 0 to 2.
    const Vec3f (&GetTMatrix() const)[3] { return TMatrix; }
    u32 GetRdrFlag() const { return RdrFlag; }
    bool HasRenderFlag(u32 bits) const { return (RdrFlag & bits) != 0; }
    u32 GetColFlag() const { return ColFlag; }
    u32 GetCode() const { return RdrFlag & RenderFlag::CodeMask; }
    const Bitmap_ZHdl& GetBitmap(s32 index) const { return bitmaps[index]; }
    /// Whether the first picture has a name but can't be found.
    bool MissesBitmap() const { return !bitmaps[0].GetName().IsNull() && !bitmaps[0].Get(); }
    MaterialUser_Z* GetUser() const { return user; }
    /// Parameters whose meaning depends on what the material is for.
    Vec4f& GetParams() { return Params; }
    const Vec4f& GetParams() const { return Params; }
    const Vec4f& GetAuxParams() const { return AuxParams; }

    void SetDiffuse(const Vec3f& c) { Diffuse = c; }
    void SetEmissive(const Vec3f& c) { Emissive = c; }
    void SetOpacity(f32 opacity) { Opacity = opacity, Changed(); }
    void EnableRenderFlag(u32 bits) { RdrFlag |= bits, Changed(); }
    void DisableRenderFlag(u32 bits) { RdrFlag &= ~bits, Changed(); }
    void SetBitmap(const Bitmap_ZHdl& bitmap, s32 index = 0) { bitmaps[index] = bitmap, Changed(); }
    /// The next call to Changed makes the MaterialUser_Z for the new code.
    void SetCode(u32 code) { RdrFlag = (RdrFlag & ~RenderFlag::CodeMask) | (code & RenderFlag::CodeMask); }

protected:
    friend class MaterialAnim_Z;
    friend struct AnimationMtlData_Z;

    Vec3f Diffuse = VEC3F_HALF;
    f32 Opacity = 1; ///< alpha of the diffuse colour
    Vec3f Emissive = VEC3F_HALF;
    Vec3f TMatrix[3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
    Vec4f AuxParams{0, 0, 0, 0};
    Vec4f Params{0, 0, 0, 0};
    /// In radians. Only UpdateTMatrix applies it: until that runs, the texture of a new material isn't rotated.
    f32 TexRotation = -1;
    Vec2f TexOffset = VEC2F_NULL;
    Vec2f TexScale = VEC2F_ONE;
    u32 ColFlag = DefaultColFlag; ///< PrimitiveFlag: collision queries choose surfaces by these
    u32 RdrFlag = DefaultRdrFlag; ///< RenderFlag
    u32 AuxFlag = 0;              ///< changed by animations, read by nothing
    u8 MatFlag = 0;               ///< MaterialFlag
    u32 userCode = 0;             ///< the code for which the MaterialUser_Z was made
    MaterialUser_Z* user = nullptr;
    Link_Z<Bitmap_Z> bitmaps[NbBitmaps]; ///< 0: the picture that is drawn

    static constexpr u32 DefaultColFlag = PrimitiveFlag::Clingable | PrimitiveFlag::Solid | PrimitiveFlag::StopsCamera;
    static constexpr u32 DefaultRdrFlag = RenderFlag::MadeByCode;
};
