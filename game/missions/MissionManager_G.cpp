#include "MissionManager_G.h"
#include "Console_Z.h"
#include "LevelAgent_G.h"
#include "ScriptManager_G.h"

void MissionManager_G::EndGameActivation() {
    if (fadeInAtActivation && !ScriptMgr().GetLevelAgent().keepBlackScreen) PushLine("StartFadeFromBlack");
    UnfreezeInteractions();
}
