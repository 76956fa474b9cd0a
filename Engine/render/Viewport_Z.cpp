/*
 * Turns a camera's lens and a rectangle of pixels into projection values, view planes and corners,
 * then draws a world and its manipulators with them. SetPosAndSize and SetCamera supply the input,
 * UpdateFrustrum derives the projection from it, and Draw passes the results on through the draw
 * context. UpdateFrustrum must therefore have run with a camera and a non-empty rectangle before a
 * world is drawn.
 */
#include "Viewport_Z.h"
#include "Camera_Z.h"
#include "DrawInfo_Z.h"
#include "Renderer_Z.h"
#include "Trigo_Z.h"
#include "World_Z.h"
#include <algorithm>

namespace {
constexpr f32 BaseRatio = 4.0f / 3.0f;
/// The distance that FitOnObject leaves between the camera and the object's sphere.
constexpr f32 FitMargin = 2.5f;
} // namespace

void Viewport_Z::SetPosAndSize(s32 newX, s32 newY, s32 newWidth, s32 newHeight) {
    x = newX, y = newY, width = newWidth, height = newHeight;
    HCenter = f32(x) + 0.5f * f32(width);
    VCenter = f32(y) + 0.5f * f32(height);
}

void Viewport_Z::GetPosAndSize(s32& outX, s32& outY, s32& outWidth, s32& outHeight) const {
    outX = x, outY = y, outWidth = width, outHeight = height;
}

// ---- The camera

void Viewport_Z::SetCamera(const Node_ZHdl& node) {
    camera = node;
    // The check reads the member through GetCameraObject, so the handle has to be stored first. An
    // invalid handle is accepted and takes the camera away.
    CHECK_Z(!node.IsValid() || GetCameraObject(), "Non Valid Node Camera");
}

Camera_Z* Viewport_Z::GetCameraObject() const { return Camera_Z::Of(camera.Get()); }

const Mat4x4& Viewport_Z::GetMatrixInv() const {
    // Static, because the function returns a reference that must outlive the call.
    static constexpr Mat4x4 None = Mat4x4::Identity();
    const Camera_Z* lens = GetCameraObject();
    return lens ? lens->GetViewMatrix() : None;
}

void Viewport_Z::UpdateFrustrum() {
    Camera_Z* lens = GetCameraObject();
    // An empty rectangle would divide by zero in the projection. The earlier values stay in place
    // then.
    if (!lens || width <= 0 || height <= 0) return;
    // Has to come first: the planes and the corners below are built from HRatio and VRatio.
    UpdateProjection(*lens);

    const Mat4x4& place = camera.Get()->GetWorldMatrix();
    Frustrum_Z& view = lens->GetFrustrum();
    view.View.BuildFrustrum(place, place.GetTranslation(), HRatio, VRatio, view.Near, view.Far);
    lens->SetOccludedFarClip(view.Far);
    // Relies on the side planes being the first entries of `World`.
    std::copy_n(view.View.World, FrustrumPlane_Z::NbSides, sideNormals);
    UpdateCorners(view, place);
}

/// Computes the angles and the scale of the projection from the lens and the viewport's size.
void Viewport_Z::UpdateProjection(const Camera_Z& lens) {
    const f32 w = f32(width), h = f32(height);
    Tang = O_Tan(0.5f * lens.GetFov());
    InvDTang = O_Tan(0.5f * lens.GetReferenceFov()) / Tang;
    const f32 ratio = w / h / BaseRatio;
    const f32 stretch = Renderer_Z::ScreenRatio / BaseRatio; // how much a wide screen stretches the pixels
    // A viewport that isn't wider than it is high, such as half of a wide screen, gets a wider view. Otherwise it would
    // show too little at its sides.
    const f32 wider = width > height ? 1.0f : 1.5f;
    // At 640 by 480, `ratio` is 1 and HRatio is Tang * stretch. At 320 by 480, `ratio` is 0.5 and
    // `wider` is 1.5, which gives 0.75 * Tang * stretch.
    HRatio = Tang * ratio * stretch * wider;
    VRatio = Tang / BaseRatio * wider;
    // Chosen so that the edge of the view meets the edge of the rectangle: a point with x / z =
    // HRatio lands half the width from HCenter.
    HSize = 0.5f * w / HRatio;
    VSize = 0.5f * h / VRatio;
}

/// Computes the corners of the view and the bounds around them. `place`: the camera's matrix in the world.
void Viewport_Z::UpdateCorners(Frustrum_Z& view, const Mat4x4& place) {
    // Upper left, lower left, lower right, upper right. Corners 0 to 3 lie on the near plane and 4
    // to 7 on the far plane, in this order.
    constexpr Vec2f Sides[4] = {{-1, 1}, {-1, -1}, {1, -1}, {1, 1}};
    const Vec3f eye = place.GetTranslation(), right = place.Row(0), up = place.Row(1), front = place.Row(2);
    for (s32 i = 0; i < 4; ++i) {
        // The ray isn't normalized. Its part along `front` is 1, so multiplying by Near or Far
        // gives a point at exactly that depth.
        const Vec3f ray = right * (Sides[i].x * HRatio) + up * (Sides[i].y * VRatio) + front;
        view.Corners[i] = eye + ray * view.Near;
        view.Corners[4 + i] = eye + ray * view.Far;
    }
    view.FarHalfWidth = HRatio * view.Far;
    view.FarHalfHeight = VRatio * view.Far;

    boxMin = boxMax = view.Corners[0];
    for (const Vec3f& corner : view.Corners) {
        boxMin = Min(boxMin, corner);
        boxMax = Max(boxMax, corner);
    }
    view.Ground = {{boxMin.x, boxMin.z}, {boxMax.x, boxMax.z}};
}

void Viewport_Z::FitOnObject(const Name_Z& name) {
    Node_Z* node = camera.Get();
    Camera_Z* lens = GetCameraObject();
    const World_Z* shown = world.Get();
    if (!lens || !shown) return;
    // A node's own name takes precedence over the name of its object.
    const Node_Z* found = shown->GetNodeByName(name).Get();
    if (!found) found = shown->GetNodeByObjectName(name).Get();
    if (!found) return;

    const Sphere_Z& sphere = found->GetWorldSphere();
    // The old viewing direction must be read before SetTarget replaces the target. With a radius
    // of 3, the camera ends up 5.5 from the sphere's centre.
    Vec3f direction = lens->GetTarget() - node->GetWorldTranslation();
    direction.Normalize();
    lens->SetTarget(sphere.Centre);
    node->SetFromWorldTrans(sphere.Centre - direction * (sphere.Radius + FitMargin));
}

// ---- Drawing

void Viewport_Z::Draw(DrawInfo_Z& info) {
    info.viewport = this;
    info.x = f32(x), info.y = f32(y), info.width = f32(width), info.height = f32(height);
    info.flags = DrawFlag::Scene;
    World_Z* shown = world.Get();
    if (shown && GetCameraObject()) DrawWorld(info, *shown);
    // Runs while the view matrix is still set to true, as DrawWorld leaves it, and before the
    // flags are cleared for the manipulators.
    renderer->DrawTransparent(info);

    info.flags = 0;
    renderer->SetViewMatrix(false);
    DrawManipulators(info);
}

void Viewport_Z::Describe(DrawInfo_Z& info) {
    info.viewport = this;
    Camera_Z& lens = *GetCameraObject();
    info.camera = &lens;
    info.cameraNode = camera.Get();
    info.cameraPosition = Vec4f(info.cameraNode->GetWorldTranslation());
    info.cameraDirection = Vec4f(lens.GetDirection());
    info.worldToCamera = lens.GetViewMatrix();
    // Tang starts at -1, so this catches a viewport whose UpdateFrustrum never got as far as the
    // projection.
    CHECK_Z(Tang > 0, "the view was never updated");
    info.Tang = Tang, info.InvDTang = InvDTang;
    info.HRatio = HRatio, info.VRatio = VRatio;
}

void Viewport_Z::DrawWorld(DrawInfo_Z& info, World_Z& shown) {
    Describe(info);
    info.worldViewports = shown.GetNbViewports();

    // The drawers may unregister themselves, so ask for the size of the list in each pass.
    const auto& drawers = shown.GetSceneDrawers();
    renderer->SetViewMatrix(true);
    for (s32 i = 0; i < drawers.GetSize(); ++i) {
        ManipulatorSceneDraw_Z* drawer = drawers[i].Get();
        if (drawer && drawer->IsActive()) drawer->BeforeDraw(info);
    }
    shown.Draw(info);
    renderer->SetViewMatrix(false);
    for (s32 i = 0; i < drawers.GetSize(); ++i) {
        ManipulatorSceneDraw_Z* drawer = drawers[i].Get();
        if (drawer && drawer->IsActive()) drawer->Draw(info);
    }
    renderer->SetViewMatrix(true);
    // Sets the flags again for the deferred draws that follow in Draw, whatever the drawers left
    // in them.
    info.flags = DrawFlag::Scene;
}

/// A manipulator may unregister itself or others while it draws. The ones after it are then left out of this frame.
void Viewport_Z::DrawManipulators(DrawInfo_Z& info) {
    const s32 count = manipulators.GetSize();
    // `count` is taken once, so the loop ends as soon as the list gets shorter than it was at the
    // start.
    for (s32 i = 0; i < count && manipulators.GetSize() >= count; ++i) {
        ManipulatorDraw_Z* manipulator = manipulators[i].Get();
        if (!manipulator) continue;
        manipulator->Draw(info);
        renderer->DrawTransparent(info);
    }
}

void Viewport_Z::RegisterManip(const ManipulatorDraw_ZHdl& manipulator) {
    const ManipulatorDraw_Z* entered = manipulator.Get();
    if (!entered) return;
    // Goes backwards so that a removal doesn't disturb the entries still to be visited. When the
    // loop completes, no invalid handle is left, which the search below needs because it
    // dereferences each one.
    for (s32 i = manipulators.GetSize() - 1; i >= 0; --i) {
        if (manipulators[i] == manipulator) return;
        if (!manipulators[i].IsValid()) manipulators.Remove(i);
    }
    // The new one goes before those of its own group: with groups 1, 2, 2 a new 2 gets place 1 and
    // is drawn ahead of the other two.
    s32 place = 0;
    while (place < manipulators.GetSize() && manipulators[place].Get()->GetGroup() < entered->GetGroup()) ++place;
    if (!manipulators.IsFull())
        manipulators.Insert(place, manipulator);
    else if (place == MaxManipulators)
        manipulators[place - 1] = manipulator;
}

void Viewport_Z::UnregisterManip(const ManipulatorDraw_ZHdl& manipulator) {
    // Stopping at the first match is enough, since RegisterManip doesn't enter a handle twice.
    for (s32 i = 0; i < manipulators.GetSize(); ++i) {
        if (manipulators[i] == manipulator) {
            manipulators.Remove(i);
            return;
        }
    }
}
