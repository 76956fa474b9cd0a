/*
 * Keeps the figure in the instance list while it is registered with a game, and sets its highlight
 * flag on registration and again after a reset, once the base class has run.
 */
#include "RepulseAnimatedAgent_G.h"

void RepulseAnimatedAgent_G::RegisterWithGame(const Game_ZHdl& newGame) {
    LightVolAnimatedAgent_Z::RegisterWithGame(newGame);
    instances.Add(this);
    Highlight();
}

void RepulseAnimatedAgent_G::UnRegisterFromGame(const Game_ZHdl& oldGame) {
    instances.Remove(this);
    LightVolAnimatedAgent_Z::UnRegisterFromGame(oldGame);
}

void RepulseAnimatedAgent_G::Reset() {
    LightVolAnimatedAgent_Z::Reset();
    Highlight();
}

void RepulseAnimatedAgent_G::Highlight() const {
    if (Node_Z* own = GetNode().Get()) own->EnableFlag(NodeFlag::Highlighted);
}
