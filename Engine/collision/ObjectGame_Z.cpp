/*
 * Passes a game object's activation and deactivation on to the game's world, and does nothing if
 * the game or world is gone.
 */
#include "ObjectGame_Z.h"
#include "Game_Z.h"

static World_Z* WorldOf(const Game_ZHdl& handle) {
    const Game_Z* game = handle.Get();
    return game ? game->GetWorld().Get() : nullptr;
}

void ObjectGame_Z::ActionOnActivate() {
    if (World_Z* world = WorldOf(game)) world->ActionOnActivate();
}

void ObjectGame_Z::ActionOnDeactivate() {
    if (World_Z* world = WorldOf(game)) world->ActionOnDeactivate();
}
