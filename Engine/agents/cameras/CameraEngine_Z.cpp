/*
 * Finds the world, the camera node and the lens through the viewport's number at each call, so no
 * pointer to them is kept. Without a viewport the lookups give null handles, and the methods that
 * use them do nothing. Subclasses supply the movement and can ease their values with Damp.
 */
#include "CameraEngine_Z.h"
#include "CameraAgent_Z.h"
#include "ClassManager_Z.h"
#include "Game_Z.h"
#include "Globals_Z.h"
#include "Renderer_Z.h"
#include "Smooth_Z.h"
#include "Trigo_Z.h"

bool CameraEngine_Z::MarkHandles() {
    if (!Manipulator_Z::MarkHandles()) return false;
    gData.ClassMgr->MarkHandles(followed);
    gData.ClassMgr->MarkHandles(game);
    return true;
}

Viewport_Z* CameraEngine_Z::GetViewport() const {
    return viewport >= 0 && viewport < Renderer_Z::NbViewports ? &gData.MainRdr->GetViewport(viewport) : nullptr;
}

void CameraEngine_Z::ActionOnActivate() {
    if (Viewport_Z* view = GetViewport()) view->UpdateFrustrum();
}

World_ZHdl CameraEngine_Z::GetWorld() const { return GetViewport() ? GetViewport()->GetWorld() : World_ZHdl(); }

Node_ZHdl CameraEngine_Z::GetCameraNode() const { return GetViewport() ? GetViewport()->GetCamera() : Node_ZHdl(); }

void CameraEngine_Z::Damp(Vec3f& value, const Vec3f& goal, f32 base, f32 dt) {
    constexpr f32 Close = 1e-6f;
    value += (goal - value) * SmoothPart(base, dt);
    // A damped value only creeps closer to its goal, so within 0.001 units (1e-6 squared) it is
    // set to the goal and comes to rest.
    if ((goal - value).GetNorm2() < Close) value = goal;
}

void CameraEngine_Z::UpdateFX(f32 dt) {
    const Node_Z* node = GetCameraNode().Get();
    const Camera_Z* lens = GetViewport() ? GetViewport()->GetCameraObject() : nullptr;
    const CameraAgent_Z* owner = AgentOf<CameraAgent_Z>(node);
    if (dt == 0 || !lens || !owner) return;
    const auto& effects = owner->GetEffects();
    if (effects.IsEmpty()) return;

    // Put the particles ahead of the camera and above it, turned to it.
    constexpr f32 Ahead = 4, Above = 2;
    const Frustrum_Z& view = lens->GetFrustrum();
    // Dividing by FarDist gives the view's half width and half height at a distance of 1. The
    // point lies at Near + 4, so it is well inside the corner there.
    const Vec3f corner = {view.FarHalfWidth / view.FarDist, view.FarHalfHeight / view.FarDist, view.Near + Ahead};
    const Vec3f place = node->GetWorldMatrix() * corner + VEC3F_UP * Above;
    Vec3f toCamera = node->GetWorldTranslation() - place;
    if (!toCamera.CNormalize()) return;
    const Quat rotation = Quat(O_Atan2(toCamera.x, toCamera.z), VEC3F_DOWN) * Quat(Pi, VEC3F_FRONT);
    for (const ParticlesAgent_ZHdl& effect : effects)
        if (ParticlesAgent_Z* particles = effect.Get()) particles->SetPosAndRot(place, rotation);
}
