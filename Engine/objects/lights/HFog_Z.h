/// Height fog: densest at the bottom of its box, clear at the top. The console's renderer draws a distance fog instead
/// (World_Z::SetFog).
/// Like a light, the fog writes its world values into the data of each node that shows it.
#pragma once

#include "AmbienceUsers_Z.h"

/// The values that are needed to draw things in the fog.
struct HFogValues_Z {
    Mat4x4 Matrix = Mat4x4::Identity(); ///< from the box to the world
    Vec3f Color = VEC3F_ONE;
    bool Active = false;
};

class HFogData_Z : public ObjectDatas_Z {
public:
    void Load(DataReader_Z& in) override;
    ObjectDatas_ZHdl Clone(const Object_ZHdl& object) override;

    HFogValues_Z Values;
};
using HFogData_ZHdl = Handle_Z<HFogData_Z>;

class HFog_Z : public Object_Z {
public:
    static HFog_Z* Of(const Node_Z* node) { return static_cast<HFog_Z*>(ShownBy(node, HFOG_Z)); }

    HFog_Z();

    void Load(DataReader_Z& in) override;
    /// Also forgets the nodes that show the fog.
    void Clean() override;
    /// Writes the world values into the data of this node, and of all others that show the fog.
    void UpdateObject(Node_Z* node, ObjectDatas_Z* data) override;

    // Changes take effect with the next UpdateObject.
    void SetPosition(const Vec3f& p) { position = p; }
    void SetRotation(const Quat& q) { rotation = q; }
    void SetScale(const Vec3f& extent) { scale = extent; }
    void SetColor(const Vec3f& c) { color = c; }
    void SetActive(bool on) { active = on; }
    const Vec3f& GetColor() const { return color; }
    const Vec3f& GetScale() const { return scale; }
    bool IsActive() const { return active; }
    /// The fog as a plane in camera space. For a point, xyz * point + w tells how clear it is there: 0 is the densest
    /// fog, at the bottom of the box; 255 and more is no fog. Also gives the renderer the fog's colour.
    /// Without active fog, only answers (0, 0, 0, 255), which is no fog anywhere.
    static Vec4f GetFogVec(const DrawInfo_Z& info, const HFogData_Z* data);

private:
    u64 GetDataKind() const override { return LinkKind<HFogData_Z>(); }

    AmbienceUsers_Z users;
    Mat4x4 matrix = Mat4x4::Identity();
    Quat rotation = QUAT_NULL;
    Vec3f color = VEC3F_ONE;
    Vec3f position = VEC3F_NULL; ///< in the space of its node
    Vec3f scale = VEC3F_ONE;     ///< size along each axis
    bool active = false;
};
