/// A rectangle of the frame that shows a world through a camera, with manipulators drawn over it.
/// The projection values are valid after the first UpdateFrustrum. Call it again whenever the camera has moved or its
/// lens has changed. Without a world or a camera, only the manipulators are drawn.
#pragma once

#include "Manipulator_Z.h"
#include "Math_Z.h"
#include "StaticArray_Z.h"

class Camera_Z;
class Node_Z;
class Renderer_Z;
class World_Z;
struct Frustrum_Z;
using Node_ZHdl = Handle_Z<Node_Z>;
using World_ZHdl = Handle_Z<World_Z>;

class Viewport_Z {
public:
    void SetRenderer(Renderer_Z* owner) { renderer = owner; }
    Renderer_Z* GetRenderer() const { return renderer; }

    /// In pixels of the frame, y downwards.
    void SetPosAndSize(s32 x, s32 y, s32 width, s32 height);
    void GetPosAndSize(s32& x, s32& y, s32& width, s32& height) const;
    s32 GetPosX() const { return x; }
    s32 GetPosY() const { return y; }
    s32 GetSizeX() const { return width; }
    s32 GetSizeY() const { return height; }

    void SetWorld(const World_ZHdl& shown) { world = shown; }
    const World_ZHdl& GetWorld() const { return world; }
    /// The node's object must be a Camera_Z.
    void SetCamera(const Node_ZHdl& node);
    const Node_ZHdl& GetCamera() const { return camera; }
    /// Null while there is no camera.
    Camera_Z* GetCameraObject() const;
    /// The matrix from world space to camera space.
    const Mat4x4& GetMatrixInv() const;
    /// Computes the projection, and which part of the world the camera sees.
    void UpdateFrustrum();
    /// Puts the camera in front of the node or object of that name, without turning it.
    void FitOnObject(const Name_Z& name);

    /// Draws the world and its deferred draws, then each registered manipulator with its own deferred draws.
    void Draw(DrawInfo_Z& info);
    /// Fills in the parts of the draw context about the camera and its lens. The viewport must have a camera.
    void Describe(DrawInfo_Z& info);
    /// Adds a manipulator that draws over the viewport. They are drawn in the order of their groups. When there are
    /// MaxManipulators already, the new one is ignored, unless its group comes after all others: then it replaces the
    /// last one.
    void RegisterManip(const ManipulatorDraw_ZHdl& manipulator);
    void UnregisterManip(const ManipulatorDraw_ZHdl& manipulator);

    // ---- Projection: a point (x, y, z) of camera space appears at pixel
    // (HCenter + x * HSize / z, VCenter - y * VSize / z).
    f32 GetInvDTang() const { return InvDTang; }
    f32 GetHSize() const { return HSize; }
    f32 GetVSize() const { return VSize; }
    f32 GetHCenter() const { return HCenter; }
    f32 GetVCenter() const { return VCenter; }
    f32 GetHRatio() const { return HRatio; }
    f32 GetVRatio() const { return VRatio; }
    /// The view in world space: the normals of its side planes, which point inwards, and its bounds.
    const Vec3f (&GetSideNormals() const)[4] { return sideNormals; }
    const Vec3f& GetBoxMin() const { return boxMin; }
    const Vec3f& GetBoxMax() const { return boxMax; }

private:
    static constexpr s32 MaxManipulators = 16;
    static constexpr f32 Unset = -1;

    void UpdateProjection(const Camera_Z& lens);
    void UpdateCorners(Frustrum_Z& view, const Mat4x4& place);
    void DrawWorld(DrawInfo_Z& info, World_Z& shown);
    void DrawManipulators(DrawInfo_Z& info);

    s32 x = 0, y = 0, width = 0, height = 0;
    World_ZHdl world;
    Node_ZHdl camera;
    f32 Tang = Unset; ///< tangent of half the field of view
    /// The zoom: 1 when the camera's field of view is its reference angle (Camera_Z::GetReferenceFov), more when it is
    /// narrower. The larger the zoom, the farther away things keep their detail.
    f32 InvDTang = Unset;
    f32 HRatio = Unset, VRatio = Unset; ///< half the width and height of the view at distance 1 from the camera
    f32 HSize = Unset, VSize = Unset;
    f32 HCenter = Unset, VCenter = Unset;
    Vec3f sideNormals[4] = {};
    Vec3f boxMin = VEC3F_NULL, boxMax = VEC3F_NULL;
    StaticArray_Z<ManipulatorDraw_ZHdl, MaxManipulators> manipulators;
    Renderer_Z* renderer = nullptr;
};
