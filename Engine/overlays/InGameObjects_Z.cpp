/*
 * Draws a small tree of nodes in a window of its own over a viewport, with its own camera and
 * lights. Init makes the camera; if that fails, the clip and view setters do nothing and
 * GetInGameVpDrawParams answers null. After SetRoot, GetAllNodes has to be called, since DrawNodes
 * goes through the collected list and not the tree. GetInGameVpDrawParams places the window and
 * updates its frustum, which DrawNodes then describes to the renderer.
 */
#include "InGameObjects_Z.h"
#include "Camera_Z.h"
#include "ClassManager_Z.h"
#include "Globals_Z.h"
#include "NodeDraw_Z.h"
#include "Omni_Z.h"
#include "Renderer_Z.h"
#include "SystemDatas_Z.h"

void InGameObjects_Z::Init() {
    Overlay_Z::Init();
    SetGroup(GroupSceneDraw);
    const Node_ZHdl node(gData.ClassMgr->NewObject(Name_Z("Node_Z"), Name_Z("InGameCameraNode")));
    Camera_Z* camera = Handle_Z<Camera_Z>(gData.ClassMgr->NewObject(Name_Z("Camera_Z"), Name_Z("InGameCamera"))).Get();
    if (!node.IsValid() || !camera) return;
    camera->SetNearClip(0.1f);
    camera->SetFarClip(10);
    node.Get()->SetObject(camera);
    window.SetRenderer(gData.MainRdr);
    window.SetCamera(node);
}

bool InGameObjects_Z::MarkHandles() {
    if (!Overlay_Z::MarkHandles()) return false;
    for (const Node_ZHdl& node : {root, window.GetCamera(), directionalLight}) MarkLink(node);
    for (const Node_ZHdl& node : pointLights) MarkLink(node);
    return true;
}

void InGameObjects_Z::SetRoot(const Node_ZHdl& top) {
    root = top;
    if (Node_Z* node = root.Get()) node->OverrideWorldMatrix(Mat4x4::Identity());
}

void InGameObjects_Z::GetAllNodes() {
    nodes.Empty();
    if (Node_Z* node = root.Get()) node->GetAllNodes(nodes);
}

void InGameObjects_Z::SetLights(const Node_ZHdl& directional, const Node_ZHdl& point1, const Node_ZHdl& point2,
                                const Node_ZHdl& point3) {
    directionalLight = directional;
    pointLights[0] = point1, pointLights[1] = point2, pointLights[2] = point3;
}

void InGameObjects_Z::SetNearClip(f32 distance) {
    if (Camera_Z* camera = window.GetCameraObject()) camera->SetNearClip(distance);
}

void InGameObjects_Z::SetFarClip(f32 distance) {
    if (Camera_Z* camera = window.GetCameraObject()) camera->SetFarClip(distance);
}

void InGameObjects_Z::SetFov(f32 radians) {
    if (Camera_Z* camera = window.GetCameraObject()) camera->SetFov(radians);
}

// The corner and size are fractions of the viewport, and null is the answer if they reach outside
// it. In a viewport 640 wide at x = 0, a corner at 0.5 and a size of 0.25 give x = 320 and a width
// of 160. The pointer leads to the member window, which the next call changes.
const Viewport_Z* InGameObjects_Z::GetInGameVpDrawParams(const Viewport_Z& viewport) {
    const bool fits = corner.x >= 0 && corner.y >= 0 && corner.x + size.x <= 1 && corner.y + size.y <= 1;
    if (!fits || !window.GetCameraObject()) return nullptr;
    const f32 width = f32(viewport.GetSizeX()), height = f32(viewport.GetSizeY());
    window.GetCamera().Get()->InitNode();
    window.SetPosAndSize(viewport.GetPosX() + TruncToS32(corner.x * width),
                         viewport.GetPosY() + TruncToS32(corner.y * height), Max(TruncToS32(size.x * width), 1),
                         Max(TruncToS32(size.y * height), 1));
    window.UpdateFrustrum();
    return &window;
}

void InGameObjects_Z::DrawNodes(const DrawInfo_Z& outer) {
    DrawInfo_Z info = outer;
    window.Describe(info);
    info.worldViewports = 1;
    info.occluder = nullptr, info.fogSource = nullptr;

    LightData_Z* const byDefault = gData.SystemDatas->GetDefaultLight().Get();
    LightData_Z* light = byDefault;
    // Light_Z::Of is tested first, so the cast is reached only for the data of a light. Otherwise
    // the default light stays.
    if (const Node_Z* node = directionalLight.Get(); Light_Z::Of(node) && node->GetObjectDatas())
        light = static_cast<LightData_Z*>(node->GetObjectDatas());
    OmniFrust_Z lamps[std::extent_v<decltype(pointLights)>];
    info.omniCandidates.Empty();
    for (const Node_ZHdl& handle : pointLights) {
        Node_Z* node = handle.Get();
        Omni_Z* omni = Omni_Z::Of(node);
        if (!omni) continue;
        // The index is the number of lamps so far, so missing point lights leave no gaps. The
        // candidates point into this local array, so info mustn't be used after the function
        // returns.
        OmniFrust_Z& lamp = lamps[info.omniCandidates.GetSize()];
        Omni_Z::InFrustrum(info.worldToCamera * node->GetWorldSphere(), node, omni, lamp);
        info.omniCandidates.Add(&lamp);
    }

    if (Node_Z* top = root.Get()) top->InitNode();
    NodeDraw_Z drawer(info);
    for (const Node_ZHdl& handle : nodes) {
        Node_Z* node = handle.Get();
        if (!node || node->HasFlag(NodeFlag::Hidden) || !drawer.IsShown(*node)) continue;
        LightData_Z* const own = node->GetLight();
        // A node with a special light keeps it. The others borrow the overlay's light for this
        // drawing only, and get back what they had, even null, after it.
        if (!own || own == byDefault) node->SetLight(light);
        drawer.Place(*node);
        drawer.Draw(*node);
        node->SetLight(own);
    }
    gData.MainRdr->DrawTransparent(info);
}

// The angle grows by a full turn per TurnTime, so a dt of 1.5 adds a quarter turn. Taking off one
// turn keeps the angle small, and is enough as long as dt isn't longer than TurnTime.
void InGameObjectsManipulator_Z::Update(f32 dt) {
    constexpr f32 Turn = 2 * Pi, TurnTime = 6;
    Node_Z* root = target.IsValid() ? target.Get()->GetRoot().Get() : nullptr;
    if (!root) return;
    root->SetRotation(Quat(angle, VEC3F_UP));
    root->Changed();
    angle += Turn * dt / TurnTime;
    if (angle > Turn) angle -= Turn;
}
