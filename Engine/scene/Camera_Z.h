/// What a viewport looks through: a camera with its position, its target, its lens, and the part of the world that it
/// sees.
/// A camera turns its own node: each update points the node at the target.
#pragma once

#include "BitArray_Z.h"
#include "Frustrum_Z.h"
#include "Node_Z.h"

class Camera_Z;
class Occluder_Z;
using Camera_ZHdl = Handle_Z<Camera_Z>;
using Occluder_ZHdl = Handle_Z<Occluder_Z>;

class Camera_Z : public Object_Z {
public:
    static Camera_Z* Of(const Node_Z* node) { return static_cast<Camera_Z*>(ShownBy(node, CAMERA_Z)); }

    Camera_Z();

    void Load(DataReader_Z& in) override;
    void EndLoad() override;
    void Draw(DrawInfo_Z&, ObjectDatas_Z*) override {}
    void UpdateObject(Node_Z* node, ObjectDatas_Z* data) override;
    /// Sets the node's world matrix to the camera matrix, and computes the view matrix from it.
    void UpdateInverseWorldMatrix(Node_Z* node);

    // ---- The lens. Values out of range are reported, but set anyway.
    void SetFov(f32 radians); ///< should be less than 120 degrees
    void SetNearClip(f32 distance);
    void SetFarClip(f32 distance);
    /// Sets how far the view reaches: to the far clip distance or, if walls hide everything behind them, only to the
    /// walls. SetFarClip sets this distance, too.
    void SetOccludedFarClip(f32 distance);
    void SetReferenceFov(f32 radians) { referenceFov = radians; }
    void SetRoll(f32 radians) { roll = radians; }
    f32 GetFov() const { return fov; }
    f32 GetReferenceFov() const { return referenceFov; }
    f32 GetRoll() const { return roll; }
    f32 GetNearClip() const { return frustrum.Near; }
    f32 GetFarClip() const { return frustrum.Far; }

    // ---- Where it looks
    /// Sets the point that the camera looks at. A target node, as long as there is one, replaces the point.
    void SetTarget(const Vec3f& point) { target = point; }
    void SetTargetNode(const Node_ZHdl& node) { targetNode = node; }
    /// The target node that the camera's record names.
    const Node_ZHdl& GetStoredTargetNode() const { return storedTarget; }
    const Vec3f& GetTarget() const { return target; }
    const Vec3f& GetPosition() const { return position; }
    const Vec3f& GetDirection() const { return direction; }
    const Mat4x4& GetCameraMatrix() const { return cameraMatrix; } ///< camera to world
    const Mat4x4& GetViewMatrix() const { return viewMatrix; }     ///< world to camera

    // ---- What it sees
    Frustrum_Z& GetFrustrum() { return frustrum; }
    const Frustrum_Z& GetFrustrum() const { return frustrum; }
    void GetFrustrum2D(Frustrum2D_Z& out) const;
    void DoOcclusion(const Occluder_ZHdl& occluder);
    void NoOcclusion();
    /// The occluder that hides a part of the view. Null when none does: for example, while the camera is in none of the
    /// occluder's zones.
    const Occluder_ZHdl& GetOccluder() const { return occluder; }
    /// Fills in the occluder and the hidden zones.
    void GetOccluded(DrawInfo_Z& info) const;
    const OccludedFrustum_Z& GetOccludedFrustum() const { return occludedFrustum; }

private:
    Frustrum_Z frustrum;
    Mat4x4 cameraMatrix = Mat4x4::Identity();
    Mat4x4 viewMatrix = Mat4x4::Identity();
    f32 fov;
    f32 referenceFov; ///< level-of-detail distances are meant for this field of view; a narrower one lengthens them
    f32 roll = 0;
    Vec3f target = {0, 0, 3};
    Vec3f position = VEC3F_NULL;
    Vec3f direction = VEC3F_FRONT;
    Link_Z<Node_Z> storedTarget;
    Node_ZHdl targetNode;
    Occluder_ZHdl occluder;
    /// Which of the occluder's zones are hidden. Zone z has bit z + 2 (Occluder_Z::FirstZoneBit).
    BitArray_Z occludedZones;
    OccludedFrustum_Z occludedFrustum;
};
