/*
 * Keeps a small scene and the box of pictures around it, and draws the scene with clip distances
 * of its own. The links are read and updated first; then AfterEndLoad takes the materials of the
 * faces, and LoadDone sets two flags on the root that make Update light the scene and fill
 * `nodes`. DrawScene draws from that list, so nodes added to the tree appear only after another
 * Update.
 */
#include "Warp_Z.h"
#include "AnimFrame_Z.h"
#include "Camera_Z.h"
#include "Globals_Z.h"
#include "MaterialAnim_Z.h"
#include "NodeDraw_Z.h"
#include "Renderer_Z.h"
#include "SystemDatas_Z.h"

/// Flags, eight corners, three unused numbers, the animations of the six faces, root, node animations.
void Warp_Z::Load(DataReader_Z& in) {
    flags = in.U32();
    for (Vec3f& corner : corners) corner = in.V3();
    in.Skip(12);
    for (Link_Z<MaterialAnim_Z>& face : faceAnims) face.Load(in);
    root.Load(in);
    ::LoadLinks(animations, in);
}

void Warp_Z::EndLoad() {
    ResourceObject_Z::EndLoad();
    for (Link_Z<MaterialAnim_Z>& face : faceAnims) face.Update();
    root.Update();
    UpdateLinks(animations);
}

void Warp_Z::AfterEndLoad() {
    // A face without an animation gets no material here.
    for (s32 i = 0; i < NbFaces; ++i)
        if (const MaterialAnim_Z* face = faceAnims[i].Get()) faceMaterials[i] = face->GetMaterial();
}

void Warp_Z::LoadDone() {
    if (Node_Z* top = root.Get()) top->EnableFlag(NodeFlag::LightingStale | NodeFlag::SonChanged);
    Update();
}

bool Warp_Z::MarkHandles() {
    if (!ResourceObject_Z::MarkHandles()) return false;
    for (const Link_Z<MaterialAnim_Z>& face : faceAnims) face.MarkHandles();
    for (const Link_Z<AnimFrame_Z>& animation : animations) animation.MarkHandles();
    root.MarkHandles();
    return true;
}

void Warp_Z::Update() {
    Node_Z* top = root.Get();
    if (!top) return;
    if (top->HasFlag(NodeFlag::LightingStale)) {
        top->DisableFlag(NodeFlag::LightingStale);
        top->SetLighting(gData.SystemDatas->GetDefaultLight().Get(), nullptr, false);
    }
    // A change to the tree must set SonChanged on the root; otherwise `nodes` stays as it is.
    if (!top->HasFlag(NodeFlag::SonChanged)) return;
    top->Update();
    nodes.Empty();
    top->GetAllNodes(nodes);
}

void Warp_Z::UpdateAnims(f32 dt) {
    for (const Link_Z<AnimFrame_Z>& link : animations)
        if (AnimFrame_Z* animation = link.Get()) animation->UpdateMessage(dt);
    // A second loop, so that each animation has had its message before the first one is updated.
    for (const Link_Z<AnimFrame_Z>& link : animations)
        if (AnimFrame_Z* animation = link.Get()) animation->Update();
}

void Warp_Z::ResetAnimFrames() {
    for (const Link_Z<AnimFrame_Z>& link : animations)
        if (AnimFrame_Z* animation = link.Get()) animation->ResetAnim();
}

bool Warp_Z::TestFaceVsFrustrum(const Frustrum_Z& frustrum, const Mat4x4& camera, const Mat4x4& view, s32 face) const {
    constexpr s32 NbSides = FrustrumPlane_Z::NbSides;
    s32 outside[NbSides] = {}, nearer = 0; // counts the corners: outside each plane, and nearer than the near plane
    for (const FaceVertex& vertex : Strips[face]) {
        const Vec3f p = view * (corners[vertex.corner] + camera.GetTranslation());
        for (s32 plane = 0; plane < NbSides; ++plane) outside[plane] += frustrum.View.Local[plane] * p < 0;
        nearer += p.z < frustrum.Near;
    }
    // A plane hides the face only if all four corners lie outside it. With two corners beyond the
    // left side and two beyond the right, the face may span the view, so it is kept.
    for (s32 count : outside)
        if (count == 4) return false;
    return nearer < 4;
}

void Warp_Z::DrawScene(DrawInfo_Z& info) const {
    constexpr f32 SceneNear = 1, SceneFar = 300;
    Camera_Z& camera = *info.camera;
    // This must be a copy, because the setters below change the camera's own frustum.
    const Frustrum_Z worldFrustrum = camera.GetFrustrum();
    const u32 passFlags = std::exchange(info.flags, u32(DrawFlag::NoFog));
    info.omniCandidates.Empty();
    camera.SetNearClip(SceneNear);
    camera.SetFarClip(SceneFar);
    info.viewport->UpdateFrustrum();

    NodeDraw_Z drawer(info);
    // NoScene skips just the nodes; the clip distances are still changed and restored.
    if (!HasFlag(NoScene)) {
        for (const Node_ZHdl& handle : nodes) {
            Node_Z* node = handle.Get();
            if (!node || node->HasFlag(drawer.GetExcluded()) || !drawer.IsShown(*node)) continue;
            drawer.Place(*node);
            if (SphereVsFrustrum(camera.GetFrustrum(), info.localToCamera, node->GetObject()->GetSphere(), info.clip,
                                 node->GetWorldScale()))
                drawer.Draw(*node);
        }
    }

    info.flags = DrawFlag::NoFog;
    // Comes before the restoring, so that transparent surfaces are drawn with the scene's clip
    // distances, too.
    gData.MainRdr->DrawTransparent(info);
    info.flags = passFlags;
    camera.SetNearClip(worldFrustrum.Near);
    camera.SetFarClip(worldFrustrum.Far);
    info.viewport->UpdateFrustrum();
    // Restore the whole frustum: SetFarClip has also changed OccludedFar, the reach of the view with an occluder.
    camera.GetFrustrum() = worldFrustrum;
}
