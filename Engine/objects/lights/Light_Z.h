/// Sunlight: one direction and one ambient colour for the descendants of the light's node.
/// The light writes its world values into the data of each node that shows it (AmbienceUsers_Z). The nodes that it
/// lights refer to that data.
#pragma once

#include "AmbienceUsers_Z.h"

/// The values that are needed to light things.
struct LightValues_Z {
    Vec3f Direction = VEC3F_NULL; ///< towards the light, in the world
    Vec3f Color = VEC3F_ONE;
    Vec3f Position = VEC3F_NULL; ///< in the world
    u32 Flags = ObjectFlag::SwitchedOn;
    Vec3f Ambient = VEC3F_NULL;
};

class LightData_Z : public ObjectDatas_Z {
public:
    void Load(DataReader_Z& in) override;
    ObjectDatas_ZHdl Clone(const Object_ZHdl& object) override;

    LightValues_Z Values;
};
using LightData_ZHdl = Handle_Z<LightData_Z>;

class Light_Z : public Object_Z {
public:
    static Light_Z* Of(const Node_Z* node) { return static_cast<Light_Z*>(ShownBy(node, LIGHT_Z)); }

    Light_Z();

    void Load(DataReader_Z& in) override;
    /// Also forgets the nodes that show the light.
    void Clean() override;
    /// Writes the world values into the data of this node, and of all others that show the light. Limits the components
    /// of the colour to 1.
    void UpdateObject(Node_Z* node, ObjectDatas_Z* data) override;

    // Changes take effect with the next UpdateObject.
    void SetPosition(const Vec3f& p) { position = p; }
    void SetRotation(const Quat& q) { rotation = q; }
    void SetColor(const Vec3f& c) { color = c; }
    void SetAmbiant(const Vec3f& c);
    const Vec3f& GetDirection() const { return direction; }

private:
    u64 GetDataKind() const override { return LinkKind<LightData_Z>(); }

    AmbienceUsers_Z users;
    Quat rotation = QUAT_NULL; ///< turns VEC3F_FRONT into the direction towards the light
    Vec3f direction = VEC3F_FRONT;
    Vec3f color = VEC3F_ONE;
    f32 intensity = 1;
    Vec3f ambient = VEC3F_NULL;
    Vec3f position = VEC3F_NULL; ///< in the space of its node
};
