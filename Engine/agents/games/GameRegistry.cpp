// Agents declare their movers, nodes, animations and particles to their game. The game passes these on to its registry
// (ObjectsGame_Z), and some of them also to its managers.
#include "Game_Z.h"
#include "LodMove_Z.h"

// The slot's mover is what AddGamePlayer reads after registration and what marks the slot as
// taken. For an unknown slot nothing is declared, not even the animation player. Players' movers
// go to the registry and not to the other managers.
void Game_Z::DeclarePlayerManipulators(s32 slot, const PlayAnim_ZHdl& player, const LodMove_ZHdl& mover) {
    if (slot < 0 || slot >= slots.GetSize()) return;
    slots[slot].mover = mover;
    if (ObjectsGame_Z* registry = objects.Get()) registry->AddGamePlayerObject(mover);
    DeclareSkelManipulator(player);
}

// Unlike players' movers, those of objects are passed on through ForEachObjectGame. Whatever is
// told of a mover here has to be told of its removal in the same way.
void Game_Z::DeclareObjectManipulator(const ObjectMove_ZHdl& mover) {
    ForEachObjectGame([&](ObjectGame_Z& told) { told.AddGameObject(mover); });
}

void Game_Z::UnDeclareObjectManipulator(const ObjectMove_ZHdl& mover) {
    ForEachObjectGame([&](ObjectGame_Z& told) { told.RemoveGameObject(mover); });
}

// Nodes, animations and particles concern the registry alone. Before Init has made one, the call
// has no effect and nothing is kept for later.
void Game_Z::DeclareNodeManipulator(const Node_ZHdl& node) {
    if (ObjectsGame_Z* registry = objects.Get()) registry->AddGameNode(node);
}

void Game_Z::UnDeclareNodeManipulator(const Node_ZHdl& node) {
    if (ObjectsGame_Z* registry = objects.Get()) registry->RemoveGameNode(node);
}

void Game_Z::DeclareSkelManipulator(const PlayAnim_ZHdl& player) {
    if (ObjectsGame_Z* registry = objects.Get()) registry->AddGamePlayAnim(player);
}

void Game_Z::UnDeclareSkelManipulator(const PlayAnim_ZHdl& player) {
    if (ObjectsGame_Z* registry = objects.Get()) registry->RemoveGamePlayAnim(player);
}

void Game_Z::DeclareParticlesManipulator(const PlayParticles_ZHdl& player) {
    if (ObjectsGame_Z* registry = objects.Get()) registry->AddGamePlayParticles(player);
}

void Game_Z::UnDeclareParticlesManipulator(const PlayParticles_ZHdl& player) {
    if (ObjectsGame_Z* registry = objects.Get()) registry->RemoveGamePlayParticles(player);
}

void Game_Z::DeclareObjectGame(const ObjectGame_ZHdl& handle) {
    ObjectGame_Z* manager = handle.Get();
    // A manager listed twice would get every message twice, such as Activate or Reset, so a second
    // declaration is ignored.
    if (!manager || managers.Contains(handle) >= 0) return;
    managers.Add(handle);
    manager->SetGame(Game_ZHdl(GetHandle()));
}
