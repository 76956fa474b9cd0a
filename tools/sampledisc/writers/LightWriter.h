/// Writes the lights of a level: sunlight, point lights and fog. Sunlight and fog also have default data for nodes.
///
///     attic.Add("Light_Z", "ATTIC>SUN", sunHeader, LightWriter{.towards = {0.4f, 0.9f, -0.3f}});
#pragma once

#include "Flags_Z.h"
#include "ObjectDataWriter.h"

struct LightWriter {
    Vec3f towards = {0.4f, 0.9f, -0.3f}; ///< the direction to the light; any length
    Vec3f color = {1, 0.95f, 0.85f};
    f32 intensity = 0.8f;
    Vec3f ambient = {0.4f, 0.4f, 0.45f};
    Vec3f position = VEC3F_NULL;

    operator ByteWriter() const {
        Vec3f direction = towards;
        direction.Normalize();
        const Quat rotation(VEC3F_FRONT, direction);
        return ByteWriter().Q(rotation).V3(direction).V3(color).F32(intensity).V3(ambient).V3(position);
    }
};

struct LightDataWriter {
    ObjectDataWriter object = {};
    Vec3f direction = VEC3F_UP; ///< towards the light
    Vec3f color = VEC3F_ONE;
    Vec3f position = VEC3F_NULL;
    u32 flags = ObjectFlag::SwitchedOn;
    Vec3f ambient = VEC3F_NULL;

    operator ByteWriter() const {
        return ByteWriter(object).V3(direction).V3(color).V3(position).U32(flags).V3(ambient);
    }
};

struct OmniWriter {
    Color color = {1, 1, 1, 1}; ///< alpha scales the other channels
    f32 coneAngle = 0;          ///< of a spot light, in radians from its axis
    Vec2f params = VEC2F_NULL;
    f32 start = 0, end = 1;
    std::string materialAnim = {};

    operator ByteWriter() const {
        const Vec3f effective = Vec3f(color) * color.a;
        ByteWriter out = ByteWriter().M44(Mat4x4::Identity()).Color4(color).V3(effective).F32(0).F32(coneAngle);
        return out.V2(params).F32(start).F32(end).Link(materialAnim);
    }
};

struct FogWriter {
    Quat rotation = QUAT_NULL;
    Vec3f color = VEC3F_ONE;
    Vec3f position = VEC3F_NULL;
    Vec3f scale = VEC3F_ONE;
    bool active = true;

    operator ByteWriter() const {
        Mat4x4 matrix;
        matrix.SetTRS(position, rotation, scale);
        return ByteWriter().M44(matrix).Q(rotation).V3(color).V3(position).V3(scale).U8(active);
    }
};

struct FogDataWriter {
    ObjectDataWriter object = {};
    Mat4x4 matrix = Mat4x4::Identity();
    Vec3f color = VEC3F_ONE;
    bool active = true;

    operator ByteWriter() const { return ByteWriter(object).M44(matrix).V3(color).U8(active); }
};
