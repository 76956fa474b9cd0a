#include "MissionManager_G.h"
#include "Console_Z.h"
#include "IT_Break.h"
#include "IT_COLLECT_G.h"
#include "LevelAgent_G.h"
#include "LevelData_G.h"
#include "ScriptManager_G.h"

void MissionManager_G::EndGameActivation() {
    if (fadeInAtActivation && !ScriptMgr().GetLevelAgent().keepBlackScreen) PushLine("StartFadeFromBlack");
    UnfreezeInteractions();
}

void MissionManager_G::CollectedObject(IT_COLLECT_G& item, Player_G*) {
    if (LevelData_G* level = ScriptMgr().GetCurrentLevelData(); level && item.NeedsSave())
        level->Advancement.CollectedBits.Set(IT_COLLECT_G::GetIdFromCollect(item.GetNode().Get()));
    // To build: the running missions hear of it.
}

void MissionManager_G::BreakObject(IT_Break& thing) {
    if (LevelData_G* level = ScriptMgr().GetCurrentLevelData(); level && thing.NeedsSave())
        level->Advancement.BrokenBits.Set(IT_Break::GetIdFromBreak(thing.GetNode().Get()));
    // To build: the running missions hear of it.
}
