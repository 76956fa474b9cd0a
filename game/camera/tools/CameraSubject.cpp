/*
 * Collects what the cameras need to know about the followed character, so that they don't have to
 * ask the player, the settings and the display themselves. CAM_GetJoystick reads the stick into a
 * CamJoy that the caller keeps, and the caller then hands it to DescribeSubject. That function
 * decides whether the stick and the mouse count in this frame. Both find the player through the
 * mover's agent.
 */
#include "CameraSubject.h"
#include "ActiveMissions_G.h"
#include "DVXGameMgr_G.h"
#include "DebugSwitches_G.h"
#include "GlobalInGameDatas_G.h"
#include "Globals_Z.h"
#include "InputPlatForm_Z.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "Smooth_Z.h"
#include "StateTable_G.h"

static const Player_G* PlayerOf(const ObjectMove_Z* mover) {
    return mover ? AgentCast<Player_G>(mover->GetAgent().Get()) : nullptr;
}

// Opposite actions at full value cancel each other out: 1 - 1 = 0.
f32 GetAxis(const Player_G& player, Action plus, Action minus) {
    return player.GetAction(plus).value - player.GetAction(minus).value;
}

void CAM_GetJoystick(CamJoy& joy, const ObjectMove_Z* mover) {
    constexpr f32 DeadZone = 0.5f;
    const Player_G* player = PlayerOf(mover);
    if (!player) return;
    // Clear the old values before the test of the pad, so that a player without a pad has a stick
    // at rest instead of the last position.
    joy = {};
    if (player->GetPlayerPad() < 0) return;

    const DVXGameMgr_G& settings = Profile();
    // A full push of 1 leaves 0.5 after the dead zone is taken off.
    const f32 x = Windowize(GetAxis(*player, Action::CameraRight, Action::CameraLeft), DeadZone);
    const f32 y = Windowize(GetAxis(*player, Action::CameraUp, Action::CameraDown), DeadZone);
    // Y is negated when the setting is off: a full push up gives -0.5, and 0.5 with GetInvertY.
    joy = {.Moved = x != 0 || y != 0,
           .X = settings.GetInvertX() ? -x : x,
           .Y = settings.GetInvertY() ? y : -y,
           .ResetPressed = player->GetAction(Action::CameraReset).justPressed};
}

/// The move of the mouse, at the speed and in the directions that the settings choose.
static Vec2f ReadPointer() {
    const DVXGameMgr_G& settings = Profile();
    const Vec2f move = gData.InputMgr->UsePointer() * settings.GetMouseSpeed();
    return {settings.GetInvertX() ? -move.x : move.x, settings.GetInvertY() ? -move.y : move.y};
}

// The result refers to `mover` and doesn't own it, so it mustn't outlive the mover.
CameraSubject DescribeSubject(ObjectMove_Z& mover, bool asPlayer, const CamJoy& stick) {
    CameraSubject subject = {.mover = mover,
                             .inChase = IsMissionActive(MISSION_TYPE::CHASE),
                             .inDream = IsMissionActive(MISSION_TYPE::DREAM)};

    const Player_G* player = asPlayer ? PlayerOf(&mover) : nullptr;
    const PlayerMove_G* creature = player ? player->GetPlayerMove() : nullptr;
    // Here `player` is still empty and the stick at rest; only the missions are known.
    if (!creature) return subject;
    subject.player = FollowedPlayer{.state = creature->CurrentState,
                                    .properties = GetStateInfos(creature->CurrentState).properties,
                                    .isFennimar = player->HasFennimar(),
                                    .isFish = player->HasFishing(),
                                    .inPlatformZone = creature->InPlatformCamera,
                                    .inBehindZone = creature->InBehindCamera,
                                    .aboveGround = creature->GroundDist,
                                    .contactNormal = creature->LastWallNormal,
                                    .cameraDirection = player->CameraDirection};
    const GlobalInGameDatas_G* hud = Hud();
    // While a strip is shown, the player's state is already filled in, but stick and pointer stay
    // at zero, so he can't turn the camera. Without a display the controls count.
    if (hud && hud->GetStripState() != STRIP::None) return subject;
    subject.stick = stick;
    if (gDebug.CameraMouseControl && player->GetPlayerPad() == InputPlatForm_Z::Keyboard)
        subject.pointer = ReadPointer();
    return subject;
}
