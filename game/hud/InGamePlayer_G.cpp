#include "InGamePlayer_G.h"
#include "DebugSwitches_G.h"
#include "LevelAgent_G.h"
#include "ScriptManager_G.h"

void InGamePlayer_G::Init() {
    InitAllPages();
    BaseInGameDatas_G::Init();
    SetGroup(GroupSceneDraw);
    HideInGameWindows(false);
}

void InGamePlayer_G::InitAllPages() {
    AddPage(context);
    AddPage(life);
    AddPage(timer);
    AddPage(radar);
    // To build: the pages from PageHumanSight to PagePushButtonJauge.
    AddPage(wrongWay);
    // To build: the pages from PageContainer to PageMultiRaft.
}

void InGamePlayer_G::SetViewPort(s32 viewport) {
    if (viewport < 0)
        DeactivateDatas();
    else
        ActivateDatas(viewport);
}

void InGamePlayer_G::Draw(const Viewport_Z* viewport) {
    if (gDebug.NoInterface || ScriptMgr().GetLevelAgent().PlayerInteractionsFreezed()) return;
    for (InterfacePage* page : pages) {
        if (!IsShown(InGame))
            page->SetHided(true, true);
        else if (page->needToBeDrawn || page->IsVisible())
            page->SetHided(!page->needToBeDrawn, false);
    }
    BaseInGameDatas_G::Draw(viewport);
}
