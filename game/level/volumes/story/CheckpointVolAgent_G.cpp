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

void CheckpointVolAgent_G::Entering(const Agent_ZHdl& agent) {
    VolumeDelayedStart_G::Entering(agent);
    const Node_Z* place = GetNode().Get();
    if (!place || LevelAgent().PlayerInteractionsFreezed()) return;

    if (Player_G* player = PlayerOf(agent)) {
        StartAnims();
        // The volume's own rotation is the direction in which he will face. Rotations of its parents don't count.
        player->SetLastCheckPointPosAndRot(place->GetWorldTranslation(), place->GetRotation());
        Missions().PlayerEnterCheckPoint(*player, *this);
    } else if (IT_BALL* ball = AgentCast<IT_BALL>(agent.Get())) {
        StartAnims();
        ball->RespawnPos = place->GetWorldTranslation();
    }
}
