/*
 * On each update, turns a viewport number into a viewport and works on what it shows: one
 * manipulator streams the game of the viewport's world, the other applies that world's occluder to
 * the camera.
 */
#include "ViewportCameras_Z.h"
#include "Camera_Z.h"
#include "GameManager_Z.h"
#include "Globals_Z.h"
#include "Renderer_Z.h"

Viewport_Z* ViewportManipulator_Z::GetShownViewport() const {
    const bool isShown = viewport >= 0 && viewport < gData.MainRdr->GetNbViewport();
    return isShown ? &gData.MainRdr->GetViewport(viewport) : nullptr;
}

void CameraStream_Z::Update(f32) {
    const Viewport_Z* view = GetShownViewport();
    Game_Z* game = view ? gData.GameMgr->GetGame(gData.GameMgr->GetGameIdByWorld(view->GetWorld())) : nullptr;
    if (game) game->Stream();
}

void CameraOccluder_Z::Update(f32) {
    Viewport_Z* view = GetShownViewport();
    if (!view) return;
    // This comes before the check for a world and a lens, so the frustum is updated even when one
    // of them is missing.
    view->UpdateFrustrum();
    const World_Z* world = view->GetWorld().Get();
    Camera_Z* lens = view->GetCameraObject();
    if (!world || !lens) return;
    const Occluder_ZHdl occluder = world->GetOccluder();
    if (occluder.IsValid())
        lens->DoOcclusion(occluder);
    else
        lens->NoOcclusion();
}
