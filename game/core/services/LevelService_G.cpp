/*
 * Looks up a level's root node; a missing link anywhere gives null.
 */
#include "LevelService_G.h"
#include "Game_Z.h"
#include "World_Z.h"

Node_Z* LevelService_G::RootOf(const Game_ZHdl& game) {
    const World_Z* world = game.IsValid() ? game.Get()->GetWorld().Get() : nullptr;
    return world ? world->GetRoot().Get() : nullptr;
}
