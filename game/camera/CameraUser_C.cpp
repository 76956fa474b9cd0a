/*
 * Flies the shown viewport's camera with the first player's controls. Activation finds the fog of
 * the game whose world is on view; each update then moves the camera first and the fog after it,
 * since the fog is placed from the camera's new position. Nothing moves without a viewport.
 */
#include "CameraUser_C.h"
#include "CameraSubject.h"
#include "CreaturesMove_G.h"
#include "GameManager_Z.h"
#include "Globals_Z.h"
#include "InputPlatForm_Z.h"
#include "Player_G.h"
#include "Smooth_Z.h"
#include "Viewport_Z.h"

namespace {
// Speeds in units and in radians per second, for each step of the stick beyond the dead zone. The stick has 255 steps.
constexpr f32 MoveSpeed = 0.05f, TurnSpeed = 0.01f;
// A full push leaves 255 - 96 = 159 steps, which is 159 * 0.05 = 7.95 units per second.
constexpr f32 FullPush = 255, DeadZone = 96;
constexpr f32 RiseSpeed = 5; ///< units per second
} // namespace

void CameraUser_C::ActionOnActivate() {
    const Viewport_Z* view = GetShownViewport();
    const Game_Z* game = view ? gData.GameMgr->GetGame(gData.GameMgr->GetGameIdByWorld(view->GetWorld())) : nullptr;
    if (game) Fog.SetGame(Game_ZHdl(game->GetHandle()));
}

void CameraUser_C::Update(f32 dt) {
    const Viewport_Z* view = GetShownViewport();
    if (!view) return;
    MoveCamera(*view, dt);
    Fog.UpdateFog(view->GetWorld(), view->GetCamera(), dt);
}

void CameraUser_C::MoveCamera(const Viewport_Z& view, f32 dt) {
    Camera_Z* lens = view.GetCameraObject();
    const Player_G* pilot = Player_G::GetIndAgent(0);
    // The camera stays put without a first player or when `pad` isn't the number of a present
    // device.
    if (!lens || !pilot || pad >= gData.InputMgr->GetNbDevices()) return;
    const auto push = [&](Action plus, Action minus) {
        return Windowize(GetAxis(*pilot, plus, minus) * FullPush, DeadZone) * dt;
    };
    const auto hold = [&](Action action) { return pilot->GetAction(action).value > 0.5f ? dt : 0.0f; };

    Vec3f position = lens->GetPosition(), direction = lens->GetDirection();
    // Both axes come from the direction before this frame's turn, and the moves and the two
    // rotations below share them.
    const Vec3f left = VEC3F_UP ^ direction, down = left ^ direction;
    position += (direction * push(Action::Up, Action::Down) - left * push(Action::Right, Action::Left)) * MoveSpeed;
    position += down * ((hold(Action::MiniGame7) - hold(Action::MiniGame5)) * RiseSpeed);
    direction = Quat(TurnSpeed * push(Action::CameraRight, Action::CameraLeft), down) * direction;
    direction = Quat(-TurnSpeed * push(Action::CameraUp, Action::CameraDown), left) * direction;

    Node_Z& node = *view.GetCamera().Get();
    lens->SetTarget(position + direction);
    node.SetTranslation(position);
    node.Changed();
    node.Update();
    const Player_G* hero = MainPlayer();
    // The hero's mover gets the same point as the lens target, so it follows the flight.
    if (CreaturesMove_G* mover = hero ? hero->GetMover() : nullptr) mover->SetMyFuturePos(position + direction);
}
