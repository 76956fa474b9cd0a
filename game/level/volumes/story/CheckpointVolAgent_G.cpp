#include "CheckpointVolAgent_G.h"
#include "IT_BALL.h"
#include "LevelAgent_G.h"
#include "MissionManager_G.h"
#include "NodeTools_G.h"
#include "Visitors_G.h"

void CheckpointVolAgent_G::RegisterWithGame(const Game_ZHdl& newGame) {
    VolumeDelayedStart_G::RegisterWithGame(newGame);
    instances.Add(this);
}

void CheckpointVolAgent_G::UnRegisterFromGame(const Game_ZHdl& oldGame) {
    instances.Remove(this);
    VolumeDelayedStart_G::UnRegisterFromGame(oldGame);
}

void CheckpointVolAgent_G::DelayedEntering(const Agent_ZHdl& agent) {
    constexpr f32 Near = 0.5f;
    const Node_Z* place = GetNode().Get();
    Player_G* player = PlayerOf(agent);
    if (LevelAgent().PlayerInteractionsFreezed()) {
        // A cutscene may have taken him here from his last checkpoint. Then this one counts as soon as he can act.
        if (player && (PlaceOf(*player) - player->CheckPointPos).GetNorm() > Near) WaitFor(*player);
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
