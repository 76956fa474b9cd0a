/// Writes a node of a level. The record also has the node's place in the world, so place parents before their children:
///
///     NodeWriter room{.firstSon = "ATTIC>LAMP"}, lamp{.translation = {0, 2, 0}, .object = "ATTIC>BULB"};
///     lamp.PlaceUnder(room);
///     attic.Add("Node_Z", "ATTIC>LAMP", LinkBlock("LAMP"), lamp);
#pragma once

#include "ByteWriter.h"
#include "Flags_Z.h"
#include "Sphere_Z.h"

struct NodeWriter {
    std::string parent{}, firstSon{}, previousBrother{}, nextBrother{};
    Vec3f translation = VEC3F_NULL;
    Quat rotation = QUAT_NULL;
    f32 scale = 1;
    std::string object{}, text{}, linkA{};
    u32 flags = NodeFlag::Collides | NodeFlag::InverseStale | NodeFlag::InverseRotationStale;
    Color color = {1, 1, 1, 1};
    /// Distances from the camera: up to the first, the node's sounds have their full volume; beyond the second, they
    /// are silent. The camera is usually less than 1 unit away from Nib, so whatever is close to him has its full
    /// volume.
    f32 soundNear = 1, soundFar = 6;
    Sphere_Z objectSphere = {VEC3F_NULL, -1}; ///< the sphere around the object; radius -1 without an object
    // The parent's place in the world.
    Mat4x4 parentMatrix = Mat4x4::Identity();
    Quat parentRotation = QUAT_NULL;
    f32 parentScale = 1;

    Mat4x4 WorldMatrix() const {
        Mat4x4 local;
        local.SetTRS(translation, rotation, {scale, scale, scale});
        return parentMatrix * local;
    }
    void PlaceUnder(const NodeWriter& above) {
        parentMatrix = above.WorldMatrix();
        parentRotation = above.parentRotation * above.rotation;
        parentScale = above.parentScale * above.scale;
    }

    operator ByteWriter() const {
        const Mat4x4 world = WorldMatrix();
        const Quat worldRotation = parentRotation * rotation;
        const f32 worldScale = parentScale * scale;
        const Sphere_Z sphere = objectSphere.Radius < 0 ? objectSphere : world * objectSphere;
        Mat3x3 rows;
        worldRotation.GetMatrix(rows);

        ByteWriter out;
        out.Link(parent)
            .Link(firstSon)
            .Link(previousBrother)
            .Link(nextBrother)
            .Link(object)
            .Link(text)
            .Link(linkA)
            .Zeros(4);
        out.M44(Mat4x4::Identity());
        for (s32 i = 0; i < 3; ++i) out.V3(rows.Row(i)).Zeros(4);
        for (s32 i = 0; i < 3; ++i) out.V3(Mat4x4::Identity().Row(i)).Zeros(4);
        out.Q(worldRotation).V3(translation).U32(flags).Q(rotation);
        out.F32(scale).F32(worldScale).F32(1 / worldScale).U32(0).Color4(color);
        out.V3(sphere.Centre).F32(sphere.Radius);
        for (s32 i = 0; i < 8; ++i) out.S16(-1); // no cells in either grid yet
        out.M44(world).S32(-1).S32(-1).S16(-1).F32(soundNear).F32(soundFar);
        return out;
    }
};
