#include "CameraUser_C.h"
#include "Camera_Z.h"
#include "Globals_Z.h"
#include "InputPlatForm_Z.h"
#include "Renderer_Z.h"

namespace {
// Per second, for each step of a stick beyond its dead zone.
constexpr f32 MoveSpeed = 0.05f, TurnSpeed = 0.01f;
constexpr f32 DeadZone = 96;
constexpr f32 RiseSpeed = 5; ///< units per second
// A short push is for a step aside, a long one for crossing a level.
constexpr f32 FirstPace = 0.1f, SecondsToFullPace = 8;

f32 BeyondDeadZone(s16 stick) { return stick > 0 ? Max(stick - DeadZone, 0.0f) : Min(stick + DeadZone, 0.0f); }
} // namespace

void CameraUser_C::Update(f32 dt) {
    const Viewport_Z* view = GetShownViewport();
    Camera_Z* lens = view ? view->GetCameraObject() : nullptr;
    if (!lens || pad >= gData.InputMgr->GetNbDevices()) return;
    const InputDevice_Z& input = gData.InputMgr->GetDevice(pad);

    Vec3f position = lens->GetPosition();
    Vec3f direction = lens->GetDirection();
    Vec3f left = VEC3F_UP ^ direction;
    if (!left.CNormalize()) left = VEC3F_LEFT;
    const Vec3f up = direction ^ left;

    const f32 forth = BeyondDeadZone(input.stickY) * MoveSpeed, right = BeyondDeadZone(input.stickX) * MoveSpeed;
    const f32 down = f32(input.triggers) / 255 * RiseSpeed;
    const bool moves = forth != 0 || right != 0 || down != 0;
    pace = moves ? Clamp(pace + dt / SecondsToFullPace, FirstPace, 1.0f) : 0.0f;
    position += (direction * forth - left * right - up * down) * (pace * dt);

    direction = Quat(-BeyondDeadZone(input.cStickX) * TurnSpeed * dt, VEC3F_UP) * direction;
    direction = Quat(-BeyondDeadZone(input.cStickY) * TurnSpeed * dt, left) * direction;

    Node_Z& node = *view->GetCamera().Get();
    lens->SetTarget(position + direction);
    node.SetFromWorldTrans(position);
    node.Update();
}
