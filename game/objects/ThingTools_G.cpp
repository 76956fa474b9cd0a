#include "ThingTools_G.h"
#include "Creatures_G.h"
#include "Game_Z.h"

CreaturesMove_G* FirstPlayerOf(const Game_Z& game) {
    const Creatures_G* player = AgentCast<Creatures_G>(game.GetPlayer(0).Get());
    return player ? player->GetMover() : nullptr;
}
