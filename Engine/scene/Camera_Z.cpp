#include "Camera_Z.h"
#include "DrawInfo_Z.h"
#include "Globals_Z.h"
#include "Occluder_Z.h"
#include "Trigo_Z.h"

constexpr f32 Degree = Pi / 180.0f;
constexpr f32 MaxFov = 120 * Degree;
/// The first two bits of `occludedZones` stand for no zone: bit 0 is never set, and this one always is. A node whose
/// list of zones has only this bit counts as hidden whenever the camera uses an occluder.
constexpr s32 AlwaysHiddenBit = 1;

Camera_Z::Camera_Z() : fov(50 * Degree), referenceFov(40 * Degree) {
    geometryType = CAMERA_Z;
    sphere = {VEC3F_NULL, 1.0f};
    flags |= ObjectFlag::NoDrawGrid | ObjectFlag::NoCollisionGrid | ObjectFlag::Ambience;
    NoOcclusion();
}

/// Field of view, roll, target node.
void Camera_Z::Load(DataReader_Z& in) {
    const f32 angle = in.F32();
    if (angle > 0)
        fov = angle;
    else
        in.Fail("a camera without a field of view");
    roll = in.F32();
    storedTarget.Load(in);
}

void Camera_Z::EndLoad() {
    Object_Z::EndLoad();
    storedTarget.Update();
    targetNode = storedTarget.GetHandle();
}

// ---- The lens

void Camera_Z::SetFov(f32 radians) {
    CHECK_Z(radians > 0.0f, "Invalid Fov Value");
    CHECK_Z(radians < MaxFov, "Overflow 120 Degree Fov Value");
    fov = radians;
}

void Camera_Z::SetNearClip(f32 distance) {
    CHECK_Z(distance > 0.0f, "Invalid Near Value");
    frustrum.Near = distance;
}

void Camera_Z::SetFarClip(f32 distance) {
    CHECK_Z(distance > 0.0f, "Invalid Far Value");
    frustrum.Far = frustrum.OccludedFar = frustrum.FarDist = distance;
}

void Camera_Z::SetOccludedFarClip(f32 distance) {
    CHECK_Z(distance > 0.0f, "Invalid Occluded Far Value");
    frustrum.OccludedFar = distance;
    frustrum.FarDist = frustrum.Far;
    frustrum.View.BuildPlane(position, frustrum.Near, distance);
}

// ---- Where it looks

void Camera_Z::UpdateObject(Node_Z* node, ObjectDatas_Z* data) {
    position = node->GetWorldTranslation();
    if (const Node_Z* aim = targetNode.Get()) target = aim->GetWorldTranslation();
    direction = target - position;
    if (!direction.CNormalize()) direction = VEC3F_FRONT;
    BuildLookAtMatrix(direction, VEC3F_UP, cameraMatrix);
    cameraMatrix.SetRow(3, position);

    Vec2f sinCos;
    O_SinCos(sinCos, roll);
    Mat4x4 rolled = Mat4x4::Identity();
    rolled.SetRow(0, {sinCos.y, sinCos.x, 0});
    rolled.SetRow(1, {-sinCos.x, sinCos.y, 0});
    cameraMatrix *= rolled;

    UpdateInverseWorldMatrix(node);
    Object_Z::UpdateObject(node, data);
}

void Camera_Z::UpdateInverseWorldMatrix(Node_Z* node) {
    node->OverrideWorldMatrix(cameraMatrix);
    Inverse2(cameraMatrix, viewMatrix);
}

// ---- What it sees

void Camera_Z::GetFrustrum2D(Frustrum2D_Z& out) const {
    // The far corners that form the outline of the view, seen from above: two if the camera looks horizontally, four if
    // it looks up or down. Of the four, the first and the last are nearer to the camera.
    static constexpr s32 Level[] = {6, 5}, Up[] = {7, 6, 5, 4}, Down[] = {6, 7, 4, 5};
    constexpr f32 Epsilon = 1e-6f;
    const f32 rise = target.y - position.y;
    const bool isLevel = std::abs(rise) < Epsilon;
    const s32* corners = isLevel ? Level : rise > 0 ? Up : Down;
    out.Count = isLevel ? 3 : 5;
    out.Points[0] = out.Points[out.Count] = {position.x, position.z};
    for (s32 i = 1; i < out.Count; ++i) {
        const Vec3f& corner = frustrum.Corners[corners[i - 1]];
        out.Points[i] = {corner.x, corner.z};
    }
}

void Camera_Z::DoOcclusion(const Occluder_ZHdl& handle) {
    NoOcclusion();
    Occluder_Z* walls = handle.Get();
    if (!walls) return;
    const s32 nbBits = walls->GetNbZones() + Occluder_Z::FirstZoneBit, before = occludedZones.GetSize();
    if (nbBits > before) {
        if (!occludedZones.SetSize(nbBits)) return;
        occludedZones.ClearBitRange(before, nbBits - 1);
    }
    if (!gData.HasProgramFlag(ProgramFlag::Occluder)) return;

    const f32 distance = walls->Occlusion(*this, occludedFrustum, occludedZones);
    occludedZones.SetBit(AlwaysHiddenBit);
    if (!(distance > 0.0f)) return;
    if (distance <= frustrum.Far) SetOccludedFarClip(distance);
    occluder = handle;
    frustrum.OccludedMin = frustrum.OccludedMax = occludedFrustum.Points[0];
    for (s32 i = 1; i < occludedFrustum.NbPoints; ++i) {
        frustrum.OccludedMin = Min(frustrum.OccludedMin, occludedFrustum.Points[i]);
        frustrum.OccludedMax = Max(frustrum.OccludedMax, occludedFrustum.Points[i]);
    }
}

void Camera_Z::NoOcclusion() {
    occluder = {};
    if (occludedZones.GetSize() < Occluder_Z::FirstZoneBit && !occludedZones.SetSize(Occluder_Z::FirstZoneBit)) return;
    occludedZones.ClearAllBits();
    occludedZones.SetBit(AlwaysHiddenBit);
}

void Camera_Z::GetOccluded(DrawInfo_Z& info) const {
    info.occluder = occluder.Get();
    info.occludedZones = info.occluder ? &occludedZones : nullptr;
}
