/*
 * Looks up a light volume once, when an agent joins a game, and works out on request how often an
 * animation changes its pose, from the distance to the camera.
 */
#include "LightVolAnimatedAgent_Z.h"
#include "Game_Z.h"
#include "Globals_Z.h"
#include "LightVolumeAgent_G.h"
#include "Renderer_Z.h"
#include "ScriptExternals_G.h"

void LightVolAnimatedAgent_Z::RegisterWithGame(const Game_ZHdl& newGame) {
    AnimatedAgent_Z::RegisterWithGame(newGame);
    // Comes after the base class's registration; an agent without a node is left alone.
    if (Node_Z* own = GetNode().Get()) TakeVolumeLight(*own);
}

void TakeVolumeLight(Node_Z& node) {
    constexpr f32 Above = 0.15f, Radius = 0.3f, FullBlendTime = 10;
    const World_Z* world = node.GetWorld();
    if (!world) return;
    const Sphere_Z around = {node.GetWorldTranslation() + VEC3F_UP * Above, Radius};
    // The long blend time completes the change in a single call.
    if (const Agent_Z* volume = LightVolumeAgent_G::GetSmallestLightVolume(*world, around).Get())
        EXT_SetVolumeLight(node, *volume, FullBlendTime);
}

f32 GetAnimPeriod(const Node_Z* camera, const Vec3f& place) {
    constexpr f32 WithoutCamera = 0.03f, AtOneUnit = 0.015f, Longest = 0.1f;
    if (!camera) return WithoutCamera;
    // Grows with the square root of the distance: 4 units give 0.03 seconds, 16 give 0.06, and the
    // limit holds from about 44.
    return Min(AtOneUnit * std::sqrt((camera->GetWorldTranslation() - place).GetNorm()), Longest);
}

void SetAnimPeriodByCamera(const AnimatedAgent_Z& agent) {
    PlayAnim_Z* animation = agent.GetPlayer().Get();
    const Node_Z* node = agent.GetNode().Get();
    const Game_Z* game = agent.GetGame().Get();
    if (!animation || !node || !game) return;
    const Node_Z* camera =
        game->IsActive() ? gData.MainRdr->GetViewport(game->GetFirstVp()).GetCamera().Get() : nullptr;
    animation->SetUpdatePeriod(GetAnimPeriod(camera, node->GetWorldTranslation()));
}
