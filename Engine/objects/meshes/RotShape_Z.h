/// Flat shapes that turn to face the camera, one at each point: weeds, glows, sparkles. Nothing collides with them.
#pragma once

#include "DistanceFade_Z.h"
#include "MaterialAnim_Z.h"
#include "Points_Z.h"

class RotShape_Z : public Points_Z {
public:
    static constexpr s32 NbCorners = 4;

    RotShape_Z() { geometryType = ROTSHAPE_Z; }

    void Load(DataReader_Z& in) override;
    void EndLoad() override;
    void AfterEndLoad() override;
    bool MarkHandles() override;
    /// Sets the alpha. The renderer's subclass draws.
    void Draw(DrawInfo_Z& info, ObjectDatas_Z* data) override { fade.Apply(info, *this, data); }

    s32 GetNbShapes() const { return points.GetSize(); }
    /// Whether the shapes turn only around the world's vertical axis.
    bool IsUpright() const { return mode == 0; }
    /// Null when the shape has none.
    Material_Z* GetMaterial(s32 shape) const;

protected:
    DynArray_Z<Vec3f> corners;     ///< two for each shape, relative to its point; the other two have -x instead of x
    DynArray_Z<Vec2f> coordinates; ///< texture coordinates, four for each shape

private:
    const char* FindDamage() const;

    /// The material of each shape: an index in `materialAnims` or, with ObjectFlag::SkinMesh, the animation manager's
    /// number for the material's name.
    DynArray_Z<u32> materialIds;
    DynArray_Z<Name_Z> materialNames; ///< only with ObjectFlag::SkinMesh
    DynArray_Z<Link_Z<MaterialAnim_Z>> materialAnims;
    DistanceFade_Z fade;
    u16 mode = 0;
};

/// Which of the shapes a node shows.
class RotShapeData_Z : public PointsDatas_Z {
public:
    void Load(DataReader_Z& in) override;
    ObjectDatas_ZHdl Clone(const Object_ZHdl& object) override;
    /// Hides one shape, or all of them when the number is negative.
    void HideObject(s32 shape) override { SetHidden(shape, true); }
    void UnHideObject(s32 shape) override { SetHidden(shape, false); }

    s32 GetNbShapes() const { return shapeFlags.GetSize(); }
    bool IsHidden(s32 shape) const { return shapeFlags[shape] & ShapeHidden; }

private:
    static constexpr u16 ShapeHidden = 0x8;
    using Record = std::array<u8, 28>; ///< unused, kept as stored

    void SetHidden(s32 shape, bool hidden);

    DynArray_Z<u16> shapeFlags;
    DynArray_Z<Record> records;
};
