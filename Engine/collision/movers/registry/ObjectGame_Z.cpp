/*
 * Passes activation and deactivation on to the world of the game; without a game or world, nothing
 * happens.
 */
#include "ObjectGame_Z.h"
#include "Game_Z.h"

World_Z* ObjectGame_Z::GetWorld() const {
    const Game_Z* played = game.Get();
    return played ? played->GetWorld().Get() : nullptr;
}

void ObjectGame_Z::ActionOnActivate() {
    if (World_Z* world = GetWorld()) world->ActionOnActivate();
}

void ObjectGame_Z::ActionOnDeactivate() {
    if (World_Z* world = GetWorld()) world->ActionOnDeactivate();
}
