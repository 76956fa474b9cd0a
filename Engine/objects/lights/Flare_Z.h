/// A lens flare: pictures strung along the line from the middle of the view to its node. It shines along the node's +Z.
#pragma once

#include "MaterialAnim_Z.h"
#include "Object_Z.h"

struct FlareElement_Z {
    static constexpr u32 FileSize = 60;

    Color color;
    f32 size = 1;     ///< half its width, one unit before the camera
    f32 place = 0.5f; ///< 1 at the source, 0 in the middle of the view, less beyond that
    Vec2f pairs[4];   ///< texture coordinates: top right, top left, bottom right, bottom left
    Link_Z<MaterialAnim_Z> materialAnim;
    Material_ZHdl material; ///< that of the animation

    void Load(DataReader_Z& in);
};

class Flare_Z : public Object_Z {
public:
    Flare_Z();

    void Load(DataReader_Z& in) override;
    void EndLoad() override;
    void AfterEndLoad() override;
    void Clean() override;
    bool MarkHandles() override;

    /// Where the node being drawn lies in camera space, and how much it faces the camera, from 0 to 1. False when it is
    /// behind the camera or looks away.
    virtual bool GetFlareParams(DrawInfo_Z& info, Vec4f& position, Vec4f& direction, f32* facing, f32* inverseDepth,
                                f32* scale);
    /// A point in camera space, pulled in along its ray until it lies no deeper than `far`.
    static void GetFarPos(const Vec3f& point, f32 far, Vec3f& out);

    bool IsEnabled() const { return mode != 0; }
    const DynArray_Z<FlareElement_Z>& GetElements() const { return elements; }

protected:
    static constexpr f32 MinFacing = 1e-6f;
    /// 1 when the node being drawn shines straight against the view.
    static f32 GetFacing(const DrawInfo_Z& info);

private:
    u8 mode = 1;
    DynArray_Z<FlareElement_Z> elements;
};
