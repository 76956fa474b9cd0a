/// A lens flare: pictures along the line on the screen from the flare's node through the middle of the view. The node
/// shines along its +Z axis.
#pragma once

#include "MaterialAnim_Z.h"
#include "Object_Z.h"

struct FlareElement_Z {
    static constexpr u32 FileSize = 60;

    Color color;
    /// Half the width of the picture, which is drawn one unit in front of the camera. The node's scale multiplies it.
    f32 size = 1;
    f32 place = 0.5f; ///< 1: at the source; 0: in the middle of the view; below 0: beyond the middle
    Vec2f pairs[4];   ///< texture coordinates: top right, top left, bottom right, bottom left
    Link_Z<MaterialAnim_Z> materialAnim;
    Material_ZHdl material; ///< the material of `materialAnim`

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

    /// Describes how the camera sees the node being drawn. False when the node is behind the camera or faces away.
    /// - `position`: the node's position in camera space
    /// - `direction`: the direction from the camera to the node, in camera space
    /// - `facing`: how directly the node shines at the camera, from 0 to 1; less towards the edges of the view
    /// - `inverseDepth`: 1 / position.z
    /// - `scale`: the node's scale in the world
    virtual bool GetFlareParams(DrawInfo_Z& info, Vec4f& position, Vec4f& direction, f32* facing, f32* inverseDepth,
                                f32* scale);
    /// Moves a point in camera space along its ray towards the camera, until it is no deeper than `far`.
    static void GetFarPos(const Vec3f& point, f32 far, Vec3f& out);

    bool IsEnabled() const { return mode != 0; }
    const DynArray_Z<FlareElement_Z>& GetElements() const { return elements; }

protected:
    static constexpr f32 MinFacing = 1e-6f;
    /// How directly the node being drawn shines at the camera: 1 when its +Z axis is opposite to the camera's view
    /// direction, -1 when both point the same way.
    static f32 GetFacing(const DrawInfo_Z& info);

private:
    u8 mode = 1;
    DynArray_Z<FlareElement_Z> elements;
};
