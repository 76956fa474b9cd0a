/*
 * Builds one player's HUD and decides at each Draw which pages are hidden. Init adds the pages
 * once, and Draw sets the state of each one before it hands over to the base class. SetViewPort
 * switches the whole HUD on or off.
 */
#include "InGamePlayer_G.h"
#include "DebugSwitches_G.h"
#include "LevelAgent_G.h"

void InGamePlayer_G::Init() {
    InitAllPages();
    BaseInGameDatas_G::Init();
    SetGroup(GroupSceneDraw);
    HideInGameWindows(false);
}

/// Adds the pages, in the order in which they are drawn.
void InGamePlayer_G::InitAllPages() {
    AddPage(context);
    AddPage(life);
    AddPage(timer);
    AddPage(radar);
    AddPage(humanSight);
    AddPage(humanDanger);
    AddPage(shakePad);
    AddPage(tutorial);
    AddPage(collect);
    AddPage(timeCount);
    AddPage(colony);
    AddPage(pushButton);
    AddPage(pushButtonJauge);
    AddPage(wrongWay);
    AddPage(container);
    AddPage(heist);
    AddPage(semaphore);
    AddPage(shootTarget);
    AddPage(controlPanel);
    AddPage(wireConnect);
    AddPage(mgJauge);
    AddPage(multiRaft);
}

void InGamePlayer_G::SetViewPort(s32 viewport) {
    if (viewport < 0)
        DeactivateDatas();
    else
        ActivateDatas(viewport);
}

void InGamePlayer_G::Draw(const Viewport_Z* viewport) {
    if (gDebug.NoInterface || LevelAgent().PlayerInteractionsFreezed()) return;
    // With the group off, each page is hidden at once. Otherwise a page that is neither needed nor
    // still visible is left alone.
    for (InterfacePage* page : pages) {
        if (!IsShown(InGame))
            page->SetHided(true, true);
        else if (page->needToBeDrawn || page->IsVisible())
            page->SetHided(!page->needToBeDrawn, false);
    }
    BaseInGameDatas_G::Draw(viewport);
}
