#include "MavironAgent.h"
#include "Game_Z.h"

void MavironAgent::Init() {
    MovingAgent_Z::Init();
    NewObjectMove("MavironMove");
}

void MavironAgent::RegisterWithGame(const Game_ZHdl& newGame) {
    MovingAgent_Z::RegisterWithGame(newGame);
    // Restore the companion, so that its mover runs. The mover's first update hides it.
    if (newGame.IsValid() && newGame.Get()->GetNbPlayers() > 0) Restore();
}
