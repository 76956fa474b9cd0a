/*
 * Opens the save menu through a console line, unless the level has frozen the player's
 * interactions.
 */
#include "SaveVolumeAgent_G.h"
#include "Console_Z.h"
#include "LevelAgent_G.h"
#include "Visitors_G.h"

void SaveVolumeAgent_G::DelayedEntering(const Agent_ZHdl& agent) {
    if (PlayerOf(agent) && !LevelAgent().PlayerInteractionsFreezed()) AskWhenHeStands();
}

bool SaveVolumeAgent_G::Ask(Player_G&) {
    PushLine("AskMenuSave 0 MENU_SAVE");
    return true;
}
