#include "SaveVolumeAgent_G.h"
#include "Console_Z.h"
#include "LevelAgent_G.h"
#include "Visitors_G.h"

void SaveVolumeAgent_G::DelayedEntering(const Agent_ZHdl& agent) {
    if (PlayerOf(agent) && !LevelAgent().PlayerInteractionsFreezed()) PushLine("AskMenuSave 0 MENU_SAVE");
}
