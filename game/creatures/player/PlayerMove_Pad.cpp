// From the controller to a player's command.
#include "ActiveMissions_G.h"
#include "Console_Z.h"
#include "LevelAgent_G.h"
#include "MissionManager_G.h"
#include "PaddleChecker_G.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "Renderer_Z.h"
#include "ScriptManager_G.h"
#include "States_G.h"
#include "Trigo_Z.h"
#include <iterator>

namespace {
/// In the order of Button.
constexpr Action ButtonActions[] = {Action::Fight,     Action::Jump,      Action::Context,   Action::Dash,
                                    Action::Hud,       Action::Search,    Action::MiniGame0, Action::MiniGame1,
                                    Action::MiniGame2, Action::MiniGame3, Action::MiniGame4, Action::MiniGame5,
                                    Action::MiniGame6, Action::MiniGame7};
// This compares only the counts. Two swapped entries would still compile, and GetPlayerCommand
// would then store each press under the wrong button.
static_assert(std::size(ButtonActions) == Button::Count, "each button needs an action");

Vec3f ReadStick(const Player_G& player, Action left, Action right, Action up, Action down) {
    auto value = [&](Action action) { return player.GetAction(action).value; };
    const Vec3f stick(value(right) - value(left), 0, value(up) - value(down));
    // Limits a diagonal push. Right and up both at 1 give (1, 0, 1), whose squared length 2 is
    // above 1, so it becomes about (0.71, 0, 0.71). A shorter push keeps its length.
    return stick.GetNorm2() > 1 ? stick / stick.GetNorm() : stick;
}

/// The direction in which the stick points in the world. Up on the stick is away from the camera.
Vec3f ToWorld(const Vec3f& stick, const Node_Z& camera) {
    constexpr f32 QuarterTurn = 1.570796f;
    Vec3f forward = camera.GetWorldMatrix().MulWithoutTrans(VEC3F_FRONT);
    // Drops the camera's tilt, so that looking down at him doesn't point the move into the ground.
    // CNormalize below makes up for the length this takes away.
    forward.y = 0;
    // Stick up has the angle of a quarter turn, which leaves a rotation of zero and so the
    // camera's own forward.
    Vec3f way = Quat(O_Atan2(stick.z, stick.x) - QuarterTurn, VEC3F_UP) * forward;
    way.CNormalize();
    return way * stick.GetNorm();
}
} // namespace

void PlayerMove_G::GetCurrentCommand(f32 dt, PCommand_Z& command) {
    // GetPlayerCommand runs only when GetMachineCommand gives no command. Otherwise this call
    // neither counts down LatchFrames nor looks at the pause buttons.
    if (!GetMachineCommand(dt, command)) command = GetPlayerCommand();
}

PCommand_Z PlayerMove_G::GetPlayerCommand() {
    Player_G* player = GetPlayer();
    if (!player || LevelAgent().PlayerInteractionsFreezed() || IsInState(SP_NOCONTROL)) return {};

    // Must come before the early returns, which would otherwise repeat the last move. ReadSticks
    // also relies on it, as it sets WantedMove only with a camera and a pushed stick.
    PadCommand.Stick = PadCommand.WantedMove = VEC3F_NULL;
    if (player->GetViewportId() < 0) return PadCommand;
    // With LatchFrames at 2, two calls skip this check and mark the buttons as latched. The third
    // checks again.
    if (player->LatchFrames == 0) CheckPauseButtons(*player);
    const bool latched = player->LatchFrames > 0;
    if (latched) --player->LatchFrames;

    // Without a controller the buttons stay as they were.
    if (player->GetPlayerPad() < 0) return PadCommand;
    // A click counts as a key. So catch the mouse even when the camera doesn't follow it.
    if (player->GetPlayerPad() == InputPlatForm_Z::Keyboard) gData.InputMgr->UsePointer();
    ReadSticks(*player);
    for (s32 button = 0; button < Button::Count; ++button) {
        PadCommand.Buttons[button].Pressed = player->GetAction(ButtonActions[button]).pressed;
        // Latched doesn't mask Pressed: a button held during the latch shows both.
        PadCommand.Buttons[button].Latched = latched;
    }
    return PadCommand;
}

void PlayerMove_G::ReadSticks(const Player_G& player) {
    PadCommand.Stick = ReadStick(player, Action::Left, Action::Right, Action::Up, Action::Down);
    PadCommand.CameraStick =
        ReadStick(player, Action::CameraLeft, Action::CameraRight, Action::CameraUp, Action::CameraDown);
    const Node_Z* camera = gData.MainRdr->GetViewport(player.GetViewportId()).GetCamera().Get();
    if (camera && PadCommand.Stick != VEC3F_NULL) PadCommand.WantedMove = ToWorld(PadCommand.Stick, *camera);
}

void PlayerMove_G::CheckPauseButtons(Player_G& player) {
    const MissionManager_G& missions = Missions();
    if (ScriptMgr().IsPaused() || missions.InputForbidden() || gData.Cons->NbPushedCommand() > 0) return;

    const LAUNCHER launcher = GetMissionLaunchedFrom();
    const MenuParams params = {.player = player.GetPlayerId()};
    // Pause, or a controller that demands one, goes before Infos, so one call asks for at most one
    // menu.
    if (PaddleChecker().MustPause(player.GetPlayerId()) || player.GetAction(Action::Pause).justPressed) {
        player.CallMenuPause(MENU_TYPE::Pause, &params);
    } else if (player.GetAction(Action::Infos).justPressed &&
               (launcher == LAUNCHER::Level || launcher == LAUNCHER::Tutorial)) {
        player.CallMenuPause(MENU_TYPE::Infos, &params);
    }
}
