#include "CheckpointVolAgent_G.h"
#include "IT_BALL.h"
#include "LevelAgent_G.h"
#include "MissionManager_G.h"
#include "Visitors_G.h"

void CheckpointVolAgent_G::RegisterWithGame(const Game_ZHdl& newGame) {
    VolumeDelayedStart_G::RegisterWithGame(newGame);
    instances.Add(this);
}

void CheckpointVolAgent_G::UnRegisterFromGame(const Game_ZHdl& oldGame) {
    instances.Remove(this);
    VolumeDelayedStart_G::UnRegisterFromGame(oldGame);
}

/// Whether the player is away from where he would return to after a fall.
static bool IsAwayFromCheckPoint(const Player_G& player) {
    constexpr f32 Near = 0.5f;
    const CreaturesMove_G* mover = player.GetMover();
    return mover && (mover->GetPos() - player.CheckPointPos).GetNorm2() > Near * Near;
}

void CheckpointVolAgent_G::DelayedEntering(const Agent_ZHdl& agent) {
    const Node_Z* place = GetNode().Get();
    Player_G* player = PlayerOf(agent);
    if (LevelAgent().PlayerInteractionsFreezed()) {
        // A cutscene may have put him here. Then the checkpoint counts as soon as he can act.
        if (player && IsAwayFromCheckPoint(*player)) WaitFor(*player);
        return;
    }
    if (!place) return;

    if (player) {
        StartAnims();
        // The volume's own rotation is the direction in which he will face. Rotations of its parents don't count.
        player->SetLastCheckPointPosAndRot(place->GetWorldTranslation(), place->GetRotation());
        Missions().PlayerEnterCheckPoint(*player, *this);
    } else if (IT_BALL* ball = AgentCast<IT_BALL>(agent.Get())) {
        StartAnims();
        ball->RespawnPos = place->GetWorldTranslation();
    }
}
