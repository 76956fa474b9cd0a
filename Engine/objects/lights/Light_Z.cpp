/*
 * Turns the light's rotation, colour and position into world values for the nodes that show it.
 * Load fills the fields, UpdateObject derives the direction and hands the values to each user's
 * LightData_Z, and Clean forgets the users. The setters alone change nothing in that data.
 */
#include "Light_Z.h"

static Vec3f AtMostOne(const Vec3f& c) { return {Min(c.x, 1.0f), Min(c.y, 1.0f), Min(c.z, 1.0f)}; }

Light_Z::Light_Z() {
    geometryType = LIGHT_Z;
    EnableFlag(ObjectFlag::SwitchedOn | ObjectFlag::Ambience | ObjectFlag::HasBox | ObjectFlag::NoCollisionGrid |
               ObjectFlag::NoDrawGrid);
    sphere = {VEC3F_NULL, 1.0f};
}

/// Rotation, direction, colour, intensity, ambient colour, position.
void Light_Z::Load(DataReader_Z& in) {
    Object_Z::Load(in);
    DataReader_Z block = in.Sub(68);
    if (block.IsFailed()) return;
    rotation = block.Q();
    direction = block.V3();
    color = block.V3();
    intensity = block.F32();
    ambient = block.V3();
    position = block.V3();
}

void Light_Z::Clean() {
    Object_Z::Clean();
    users.Empty();
}

void Light_Z::SetAmbiant(const Vec3f& c) { ambient = AtMostOne(c); }

void Light_Z::UpdateObject(Node_Z* node, ObjectDatas_Z* data) {
    if (!node || !data) return;
    sphere = {position, 1.0f};
    Object_Z::UpdateObject(node, data);
    // Must come before the users are updated, as the function below reads it. It replaces the
    // direction that Load has read, so after an update only the rotation counts.
    direction = rotation * VEC3F_FRONT;
    users.Update<LightData_Z>(this, node, data, [this](const Node_Z& user, LightData_Z& light) {
        // The colour is limited after the multiplication: 0.8 at intensity 2 gives 1, and 0.3
        // gives 0.6. The field `color` keeps its own value.
        light.Values = {.Direction = user.GetWorldRotationMatrix() * direction,
                        .Color = AtMostOne(color * intensity),
                        .Position = user.GetWorldMatrix() * position,
                        .Flags = GetFlag(),
                        .Ambient = ambient};
    });
}

/// Direction, colour, position, flags, ambient colour.
void LightData_Z::Load(DataReader_Z& in) {
    ObjectDatas_Z::Load(in);
    DataReader_Z block = in.Sub(52);
    if (block.IsFailed()) return;
    Values = {.Direction = block.V3(),
              .Color = block.V3(),
              .Position = block.V3(),
              .Flags = block.U32(),
              .Ambient = block.V3()};
}

ObjectDatas_ZHdl LightData_Z::Clone(const Object_ZHdl& object) {
    const LightData_ZHdl copy(ObjectDatas_Z::Clone(object));
    if (LightData_Z* data = copy.Get()) data->Values = Values;
    return copy;
}
