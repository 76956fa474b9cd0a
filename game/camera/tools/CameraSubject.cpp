#include "CameraSubject.h"
#include "ActiveMissions_G.h"
#include "DVXGameMgr_G.h"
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

f32 GetAxis(const Player_G& player, Action plus, Action minus) {
    return player.GetAction(plus).value - player.GetAction(minus).value;
}

void CAM_GetJoystick(CamJoy& joy, const ObjectMove_Z* mover) {
    constexpr f32 DeadZone = 0.5f;
    const Player_G* player = PlayerOf(mover);
    if (!player) return;
    joy = {};
    if (player->GetPlayerPad() < 0) return;

    const DVXGameMgr_G& settings = Profile();
    const f32 x = Windowize(GetAxis(*player, Action::CameraRight, Action::CameraLeft), DeadZone);
    const f32 y = Windowize(GetAxis(*player, Action::CameraUp, Action::CameraDown), DeadZone);
    joy = {.Moved = x != 0 || y != 0,
           .X = settings.GetInvertX() ? -x : x,
           .Y = settings.GetInvertY() ? y : -y,
           .ResetPressed = player->GetAction(Action::CameraReset).justPressed};
}

CameraSubject DescribeSubject(ObjectMove_Z& mover, bool asPlayer, const CamJoy& stick) {
    const DVXGameMgr_G& settings = Profile();
    const Vec2f& pointer = gData.InputMgr->GetPointer(0);
    CameraSubject subject = {
        .mover = mover,
        .pointer = {settings.GetInvertX() ? -pointer.x : pointer.x, settings.GetInvertY() ? -pointer.y : pointer.y},
        .inChase = IsMissionActive(MISSION_TYPE::CHASE),
        .inDream = IsMissionActive(MISSION_TYPE::DREAM)};

    const Player_G* player = asPlayer ? PlayerOf(&mover) : nullptr;
    const PlayerMove_G* creature = player ? player->GetPlayerMove() : nullptr;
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
    if (!hud || hud->GetStripState() == STRIP::None) subject.stick = stick;
    return subject;
}
