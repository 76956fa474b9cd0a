#include "ZoneVolume_G.h"

void ZoneVolume_G::UnRegisterFromGame(const Game_ZHdl& oldGame) {
    // The visitor is copied because Exiting removes it from the list.
    while (!visitors.IsEmpty()) Exiting(Agent_ZHdl(visitors.Last()));
    VolumeAgent_Z::UnRegisterFromGame(oldGame);
}

void ZoneVolume_G::Entering(const Agent_ZHdl& agent) {
    if (visitors.Contains(agent) < 0) visitors.Add(agent);
    Mark(agent, true);
}

void ZoneVolume_G::Exiting(const Agent_ZHdl& agent) {
    if (const s32 index = visitors.Contains(agent); index >= 0) visitors.Remove(index);
    Mark(agent, false);
}
